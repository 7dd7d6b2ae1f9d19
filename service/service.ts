import multipart from '@fastify/multipart';
import websocket from '@fastify/websocket';
import Fastify from 'fastify';
import { AddressInfo } from 'node:net';
import { resolve } from 'node:path';

import { mailOpenInvitations } from './accounts/connection-invitations';
import { mailInvited } from './accounts/registration/registrations';
import { sessionRoutes } from './accounts/sessions/session-routes';
import { signInRoutes } from './accounts/sign-in/sign-in-routes';
import { announcementRoutes } from './announcements/routes';
import { appRoutes } from './apps/routes';
import { auditRoutes } from './audit/routes';
import { MediaServerOptions } from './calls/media/media-server';
import { callsRoutes } from './calls/routes';
import { MemberCache } from './chat/members/member-cache';
import { chatRoutes } from './chat/routes';
import { IceServer, LONGEST_CALL_MESSAGE } from '@common/calls/call-relay';
import { connectionRoutes } from './connections/routes';
import { Sight } from './connections/sight';
import { setUpCompression } from './core/compression';
import { ServiceContext } from './core/context';
import { requireWholeFolder } from './core/data-folder';
import { Database } from './core/database';
import { setUpHttp } from './core/http';
import { Outside } from './core/outside';
import { Secrets } from './core/secrets';
import { deploymentRoutes } from './deployment/routes';
import { FileViews } from './files/views/file-views';
import { FeatureFlags } from './flags/feature-flags';
import { flagRoutes } from './flags/routes';
import { gifRoutes } from './gifs/routes';
import { userGroupRoutes } from './groups/routes';
import { libraryRoutes } from './library/routes';
import { migrations } from './migrations';
import { Outbox } from './outbox/outbox';
import { outboxRoutes } from './outbox/routes';
import { organizationRoutes } from './orgs/routes';
import { Presence } from './people/presence';
import { peopleRoutes } from './people/routes';
import { UserCache } from './people/user-cache';
import { EventHub } from './realtime/event-hub';
import { setUpEventQueue } from './realtime/event-queue';
import { socketHandler } from './realtime/socket';
import { DemoAccount, seed } from './seed/seed';
import { publicPages } from './site/public-pages';
import { Site } from './site/site';
import { todosRoutes } from './todos/routes';

export interface ServiceOptions {
  /** The port to listen on; 0 takes any free one. */
  readonly port: number;
  /** The folder of the data, or `memory`. */
  readonly data: string;
  /** The folder of the pages to serve, if that isn't the client. */
  readonly site?: string;
  /** STUN and TURN servers, which browsers in different networks need to find each other in a call. */
  readonly iceServers?: readonly IceServer[];
  /** Lets bots and identity providers run on this machine or beside it, for trying them out. */
  readonly allowLocalBots?: boolean;
  /** The origins of the sites that may embed the client. */
  readonly embedHosts?: readonly string[];
  /** Carries the media of calls. Without it, that runs between the browsers. */
  readonly mediaServer?: MediaServerOptions;
  /** Adds a demo organization with so many people. */
  readonly people?: number;
  /** Starts with a copy of this service's data, which is much faster than creating it. */
  readonly copyOf?: RunningService;
}

export interface RunningService {
  readonly url: string;
  readonly context: ServiceContext;
  /** The two demo people whom anybody can sign in as. */
  readonly demoAccounts: readonly DemoAccount[];
  close(): Promise<void>;
}

const CLIENT_FOLDER = resolve(import.meta.dirname, '../dist/client/browser');

export async function startService({
  port,
  data,
  site: siteFolder = CLIENT_FOLDER,
  iceServers = [],
  embedHosts = [],
  allowLocalBots,
  mediaServer,
  people,
  copyOf,
}: ServiceOptions): Promise<RunningService> {
  const folder = data === 'memory' ? undefined : resolve(data);
  let url = '';
  if (folder) {
    requireWholeFolder(folder);
  }
  const db = new Database(folder);
  if (copyOf) {
    db.copyFrom(copyOf.context.db);
  }
  db.migrate(migrations);
  const events = new EventHub((message, listener) => new Sight(context, listener).told(message));
  db.define('is_connected', (personId) => events.isConnected(personId));
  const context: ServiceContext = {
    db,
    events,
    memberCache: new MemberCache(db),
    userCache: new UserCache(db),
    presence: new Presence(db, events),
    outbox: new Outbox(),
    outside: new Outside(allowLocalBots),
    // Copied data is encrypted with the key of the other service.
    secrets: copyOf?.context.secrets ?? new Secrets(folder),
    flags: new FeatureFlags(events),
    peopleExtensions: [],
    views: new FileViews(db),
    apps: new Map(),
    get url() {
      return url;
    },
  };
  const demoAccounts = copyOf?.demoAccounts ?? (await seed(context, folder, people));

  const app = Fastify({
    forceCloseConnections: true,
    // Anybody can send so much. Signed-in people may send more.
    bodyLimit: 1024 * 1024,
    routerOptions: { maxParamLength: 500 },
  });
  // Registered first, because `setUpHttp` answers the preflight requests of browsers itself.
  setUpEventQueue(app, events);
  setUpHttp(app);
  await app.register(websocket, { options: { maxPayload: LONGEST_CALL_MESSAGE } });
  await app.register(multipart);
  app.addHook('onClose', () => context.views.stop());

  const site = new Site(resolve(siteFolder), embedHosts);
  await site.register(app);
  app.route({
    method: 'GET',
    url: '/',
    handler: (request, reply) => site.answer(request, reply),
    wsHandler: socketHandler(context),
  });
  setUpCompression(app);
  publicPages(app);
  deploymentRoutes(app);
  signInRoutes(app, context);
  sessionRoutes(app, context);
  flagRoutes(app, context.flags);
  gifRoutes(app);
  peopleRoutes(app, context);
  userGroupRoutes(app, context);
  organizationRoutes(app, context);
  connectionRoutes(app, context);
  appRoutes(app, context);
  outboxRoutes(app, context.outbox);
  chatRoutes(app, context);
  callsRoutes(app, context, iceServers, mediaServer);
  todosRoutes(app, context);
  libraryRoutes(app, context);
  auditRoutes(app, context);
  announcementRoutes(app, context);

  // "localhost" listens on both loopback addresses; browsers may use either of them.
  await app.listen({ port, host: 'localhost' });
  url = `http://localhost:${(app.server.address() as AddressInfo).port}`;
  mailInvited(context);
  mailOpenInvitations(context);
  return {
    url,
    context,
    demoAccounts,
    close: async () => {
      await app.close();
      db.close();
    },
  };
}
