import { ReadInformationResponse } from '@common/protocol/chat-records';

/** What the signed-in person has read of a chat. */
export interface ReadInformation {
  /** The chat's id. */
  readonly id: string;
  readonly parentChannelId?: string | null;
  readonly lastReadDateTime: string;
  readonly unreadMessageCount: number;
  readonly unreadMentionCount: number;
}

export function toReadInformation(response: ReadInformationResponse): ReadInformation {
  const { internalChatId: id, parentChannelId, lastReadDateTime } = response;
  const { unreadMessageCount, unreadMentionCount } = response;
  return {
    id,
    parentChannelId,
    lastReadDateTime,
    unreadMessageCount: unreadMessageCount ?? 0,
    unreadMentionCount: unreadMentionCount ?? 0,
  };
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
