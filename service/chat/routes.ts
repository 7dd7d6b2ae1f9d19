import { FastifyInstance } from 'fastify';

import { ServiceContext } from '../core/context';
import { endpoints } from '../core/endpoints';
import { activityRoutes } from './activity/activity-routes';
import { DEPLOY_BOT_URL, deployBot } from './apps/deploy-bot';
import { slashCommandRoutes } from './apps/slash-command-routes';
import { conversationRoutes } from './chats/chat-routes';
import { fileRoutes } from './files/file-routes';
import { groupRoutes } from './members/group-routes';
import { memberRoutes } from './members/member-routes';
import { followPeople } from './members/people';
import { messageRoutes } from './messages/message-routes';
import { notificationRoutes } from './notifications/notification-routes';
import { Snoozes } from './notifications/snoozes';
import { readRoutes } from './reading/read-routes';
import { requestRoutes } from './requests/role-requests';
import { searchRoutes } from './search/search-routes';
import { sectionRoutes } from './sections/section-routes';
import { orgSettingsRoutes, personSettingsRoutes } from './settings/settings-routes';
import { spaceRoutes } from './spaces/space-routes';

/** Spaces, conversations and all that people do in them. */
export function chatRoutes(app: FastifyInstance, context: ServiceContext): void {
  const on = endpoints(app, context, '/api/v1/orgs/:orgId');
  const snoozes = new Snoozes(context);
  app.addHook('onClose', async () => snoozes.stop());
  context.peopleExtensions.push(followPeople(context));
  context.apps.set(DEPLOY_BOT_URL, deployBot(context.db));

  spaceRoutes(on);
  conversationRoutes(on);
  memberRoutes(on);
  groupRoutes(on);
  requestRoutes(on);
  sectionRoutes(on);
  messageRoutes(on);
  slashCommandRoutes(on);
  fileRoutes(on, app, context);
  readRoutes(on);
  activityRoutes(on);
  searchRoutes(on);
  notificationRoutes(on, snoozes);
  orgSettingsRoutes(on);
  personSettingsRoutes(endpoints(app, context, '/api/v1'));
}
