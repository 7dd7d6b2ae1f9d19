import type { NotificationSetting } from '@common/protocol/chat-enums';
import type { ChatMessage } from '@common/protocol/chat-records';
import type { ChatSocketMessage } from '@common/protocol/chat-socket-events';

import { tellBeyond, tellFrom } from '../../accounts/sessions/reach';
import { Work } from '../../core/work';
import { orgById } from '../../orgs/orgs';
import { standardEmoji } from '../../orgs/standard-emojis';
import { userById } from '../../people/users';
import { Chat } from '../chats/chat';
import { plainText } from '../messages/message-text';
import { authorOf, writtenIn } from '../messages/message';
import { Reader } from '../reading/unread';
import { chatSettingsOf } from './chat-settings';
import { globalSettingsOf, isQuiet } from './global-settings';

const LONGEST_TEXT = 200;

interface Posted {
  readonly chat: Chat;
  readonly channel: Chat;
  readonly message: ChatMessage;
  readonly mentioned: readonly string[];
  readonly isForced: boolean;
}

/** Notifies the members who want to hear of a message, whichever org they have open. */
export function pushMessage(work: Work, posted: Posted, members: readonly Reader[]): void {
  const { chat, channel, message, mentioned, isForced } = posted;
  // A call in a direct message rings.
  if (chat.type === 'Direct' && isAboutCall(message)) {
    return;
  }
  const { context } = work;
  const ofChat = chatSettingsOf(context.db, chat.id);
  const ofChannel = chatSettingsOf(context.db, channel.id);
  const text = notificationText(work, posted);
  const called = new Set(mentioned);
  const hearers = members.flatMap(({ userId, personId }) => {
    const isMeant = channel.type === 'Direct' || called.has(userId);
    const global = globalSettingsOf(context, userId);
    const own = ofChat.get(userId);
    const parent = ofChannel.get(userId);
    const ownLevel = own?.notificationSetting === 'SameAsChannel' ? undefined : own?.notificationSetting;
    const level = ownLevel ?? parent?.notificationSetting ?? global.notificationSetting;
    const isSoundMuted = [global, parent, own].some((settings) => settings?.isSoundMuted);
    return isMeantToHear(level, isMeant, isQuiet(global), isForced) ? [{ personId, isSoundMuted }] : [];
  });
  Map.groupBy(hearers, ({ isSoundMuted }) => isSoundMuted).forEach((people, isSoundMuted) =>
    notify(
      work,
      people.map(({ personId }) => personId),
      'New message',
      {
        notificationType: 'MessagePosted',
        chatId: message.chatId,
        orgId: chat.orgId,
        ...text,
        isSoundMuted,
        additionalProperties: chat.parentId ? { parentChannelId: chat.parentId } : {},
      },
    ),
  );
}

type Notification = Omit<Extract<ChatSocketMessage, { type: 'PushNotification' }>, 'type' | 'principalOrgId'>;

/**
 * Notifies people in all their windows. Those whose session doesn't reach the org learn only its name and in a
 * general word what has happened there.
 */
export function notify(
  work: Work,
  personIds: readonly string[],
  event: string,
  notification: Notification,
): void {
  const { orgId, isSoundMuted } = notification;
  const push = { type: 'PushNotification', orgId, principalOrgId: orgId, isSoundMuted } as const;
  tellFrom(work, orgId, personIds, { ...push, ...notification });
  tellBeyond(work, orgId, personIds, {
    ...push,
    notificationType: 'MessagePosted',
    chatId: '',
    title: orgById(work.context, orgId).name,
    message: event,
    additionalProperties: {},
  });
}

function isMeantToHear(
  level: NotificationSetting | null | undefined,
  isMeant: boolean,
  isSilent: boolean,
  isForced: boolean,
): boolean {
  if (isForced && isMeant) {
    return true;
  }
  return !isSilent && level !== 'NoMessages' && (isMeant || level === 'AllMessages');
}

function notificationText(work: Work, { chat, message }: Posted): { title: string; message: string } {
  const authorId = authorOf(message);
  const author = authorId ? userById(work.context, authorId) : undefined;
  const name = author?.fullName ?? author?.email ?? 'Halvio';
  const text = plainText(work.context.db, writtenIn(message), standardEmoji);
  return {
    title:
      chat.type === 'Direct' ? name : `${name} in ${chat.type === 'Thread' ? '' : '#'}${chat.details.name}`,
    message:
      text.length > LONGEST_TEXT
        ? `${[...text]
            .slice(0, LONGEST_TEXT - 1)
            .join('')
            .trimEnd()}…`
        : text || textOfRest(message),
  };
}

/** Files of the library have no name here, since not everybody may know it. */
function textOfRest(message: ChatMessage): string {
  const [file] = message.attachments ?? [];
  return file ? file.fileName || 'File' : isAboutCall(message) ? 'Started a call' : 'GIF';
}

const isAboutCall = ({ body }: ChatMessage) => body.some(({ type }) => type === 'HalvioCallMessageBlock');
