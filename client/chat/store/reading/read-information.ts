import { ChatTypes } from '@client/core/records/chat-enums';
import { ReadInformationResponse } from '@client/core/records/chat-records';

/** What the signed-in person has read of a chat. */
export interface ReadInformation {
  /** The chat's id. */
  readonly id: string;
  readonly parentChannelId?: string | null;
  readonly lastReadDateTime: string;
  readonly unreadMessageCount: number;
  readonly unreadMentionCount: number;
}

export function toReadInformation(
  response: ReadInformationResponse,
  chatType: ChatTypes | undefined,
): ReadInformation {
  const { internalChatId: id, parentChannelId, lastReadDateTime } = response;
  const { unreadMessageCount, unreadMentionCount } = response;
  return countedFor(chatType, {
    id,
    parentChannelId,
    lastReadDateTime,
    unreadMessageCount: unreadMessageCount ?? 0,
    unreadMentionCount: unreadMentionCount ?? 0,
  });
}

/** In a direct message every unread message counts as a mention. */
export function countedFor(chatType: ChatTypes | undefined, information: ReadInformation): ReadInformation {
  const { unreadMessageCount, unreadMentionCount } = information;
  return chatType === ChatTypes.Direct && unreadMentionCount !== unreadMessageCount
    ? { ...information, unreadMentionCount: unreadMessageCount }
    : information;
}

export function isUnread({ unreadMessageCount, unreadMentionCount }: ReadInformation): boolean {
  return unreadMessageCount > 0 || unreadMentionCount > 0;
}

export interface UnreadSums {
  readonly messages: number;
  readonly mentions: number;
}

/** What is unread in the threads of each chat, by the chat's id. */
export function unreadInThreads(
  unreads: readonly ReadInformation[],
  isMuted: (chatId: string) => boolean,
): ReadonlyMap<string, UnreadSums> {
  const sums = new Map<string, UnreadSums>();
  for (const { id, parentChannelId, unreadMessageCount, unreadMentionCount } of unreads) {
    if (parentChannelId && !isMuted(id)) {
      const { messages, mentions } = sums.get(parentChannelId) ?? { messages: 0, mentions: 0 };
      sums.set(parentChannelId, {
        messages: messages + unreadMessageCount,
        mentions: mentions + unreadMentionCount,
      });
    }
  }
  return sums;
}
