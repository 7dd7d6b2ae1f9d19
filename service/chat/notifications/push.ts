import type { NotificationSetting } from '@client/core/records/chat-enums';
import type { ChatMessage } from '@client/core/records/chat-records';

import { Work, tellPersons } from '../../core/work';
import { standardEmoji } from '../../orgs/standard-emojis';
import { userById } from '../../people/users';
import { Chat } from '../chats/chat';
import { plainText } from '../messages/message-text';
import { authorOf, writtenIn } from '../messages/message';
import { Reader } from '../reading/unread';
import { chatSettingsOf } from './chat-settings';
import { globalSettingsOf, isWithinHours } from './global-settings';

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
  for (const { userId, personId } of members) {
    const isMeant = chat.type === 'Direct' || mentioned.includes(userId);
    const global = globalSettingsOf(context, userId);
    const own = ofChat.get(userId);
    const parent = ofChannel.get(userId);
    const ownLevel = own?.notificationSetting === 'SameAsChannel' ? undefined : own?.notificationSetting;
    const level = ownLevel ?? parent?.notificationSetting ?? global.notificationSetting;
    const isQuiet = global.isDndActive || !isWithinHours(global, new Date());
    if (personId && isMeantToHear(level, isMeant, isQuiet, isForced)) {
      tellPersons(work, [personId], {
        type: 'PushNotification',
        notificationType: 'MessagePosted',
        chatId: message.chatId,
        orgId: chat.orgId,
        principalOrgId: chat.orgId,
        ...text,
        isSoundMuted: [global, parent, own].some((settings) => settings?.isSoundMuted),
        additionalProperties: chat.parentId ? { parentChannelId: chat.parentId } : {},
      });
    }
  }
}

function isMeantToHear(
  level: NotificationSetting | null | undefined,
  isMeant: boolean,
  isQuiet: boolean,
  isForced: boolean,
): boolean {
  if (isForced && isMeant) {
    return true;
  }
  return !isQuiet && level !== 'NoMessages' && (isMeant || level === 'AllMessages');
}

function notificationText(work: Work, { chat, message }: Posted): { title: string; message: string } {
  const authorId = authorOf(message);
  const author = authorId ? userById(work.context, authorId) : undefined;
  const name = author?.fullName ?? author?.email ?? 'Halvio';
  const text = plainText(writtenIn(message), standardEmoji);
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
