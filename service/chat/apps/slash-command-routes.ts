import type { Integration, SlashCommand } from '@common/protocol/org-records';

import { ServiceContext } from '../../core/context';
import { Call, Endpoints } from '../../core/endpoints';
import { isLongText, isText, readFields, required } from '../../core/fields';
import { HttpError, found } from '../../core/http-error';
import { Pace } from '../../core/pace';
import { tellUsers } from '../../core/work';
import { commandsOf, integrationsOf } from '../../apps/integrations';
import { requireChat } from '../chats/chat-access';
import { requireMayPost } from '../messages/message-routes';
import { postMessage } from '../messages/posting';
import { AppAnswer, ask } from './app';
import { appsIn, enabledApps } from './apps-in-chat';

const CHANNEL_COMMANDS = '/channels/:chatId/slashCommands';
const MOST_COMMANDS = 10;
const WITHIN_MS = 10_000;

/** Clients answer it themselves: it opens their GIF search. */
const GIPHY: SlashCommand = {
  command: '/giphy',
  description: 'Search for a GIF',
  handlerType: 'Client',
  integrationName: 'Giphy',
  integrationIcon: 'giphy',
};

/** Orgs without the app have GIFs as well: only one that is switched off takes them away. */
const clientCommands = (context: ServiceContext, orgId: string): readonly SlashCommand[] =>
  integrationsOf(context, orgId).some(({ type, status }) => type === 'Giphy' && status === 'Disabled')
    ? []
    : [GIPHY];

/** The routes of commands. A chat offers the commands of those apps whose bot is a member. */
export function slashCommandRoutes(on: Endpoints): void {
  const pace = new Pace(MOST_COMMANDS, WITHIN_MS);

  on.get('/slashCommands', ({ context, caller }) => [
    ...clientCommands(context, caller.orgId),
    ...enabledApps(context, caller.orgId).flatMap(offersOf),
  ]);

  on.get(CHANNEL_COMMANDS, (call) => {
    const { chat } = requireChat(call, call.params.chatId);
    return [...clientCommands(call.context, chat.orgId), ...appsIn(call.context, chat).flatMap(offersOf)];
  });

  // The database transaction ends with the first `await`, so the app's answer doesn't hold it open.
  on.post(CHANNEL_COMMANDS, async (call) => {
    const { context, caller, params } = call;
    const opened = requireChat(call, params.chatId);
    requireMayPost(call, opened);
    const fields = readFields(call.body, { command: isText, text: isLongText });
    const command = required(fields.command, 'command');
    const app = found(
      appsIn(context, opened.chat).find((one) => commandsOf(one).some((known) => known.command === command)),
      'There is no such command here.',
    );
    if (!pace.allows(caller.userId)) {
      throw new HttpError(429, 'Too many commands.');
    }
    const answer = await ask(context, app, {
      command,
      text: fields.text ?? '',
      chatId: opened.chat.id,
      userId: caller.userId,
      botUserId: app.botUser?.userId ?? '',
    });
    context.db.transaction(() => deliver(call, app, answer));
  });
}

function deliver(call: Call<'chatId'>, app: Integration, { text, isError, message }: AppAnswer): void {
  // The chat, its members and its apps may have changed while the app was working, so access is checked again.
  const opened = requireChat(call, call.params.chatId);
  const integrationId = app.id;
  found(
    appsIn(call.context, opened.chat).find(({ id }) => id === integrationId),
    'The app has left this channel.',
  );
  if (message) {
    postMessage(call, opened, {
      userId: app.botUser?.userId,
      body: message,
      isBotMessage: true,
      integrationId,
    });
  }
  if (text) {
    tellUsers(call, [call.caller.userId], {
      type: 'EphemeralMessagePosted',
      channelId: opened.chat.id,
      text,
      integrationId,
      ...(isError && { variant: 'error' }),
    });
  }
}

const offersOf = (app: Integration): SlashCommand[] =>
  commandsOf(app).map((command) => ({
    ...command,
    handlerType: 'Integration',
    integrationId: app.id,
    integrationName: app.name,
    integrationIcon: app.icon,
    integrationAvatarColor: app.botUser?.avatarColor,
  }));
