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

/** In a direct message every unread message counts as a mention. */
export function toReadInformation(
  response: ReadInformationResponse,
  chatType: ChatTypes | undefined,
): ReadInformation {
  const unreadMessageCount = response.unreadMessageCount ?? 0;
  return {
    id: response.internalChatId,
    parentChannelId: response.parentChannelId,
    lastReadDateTime: response.lastReadDateTime,
    unreadMessageCount,
    unreadMentionCount:
      chatType === ChatTypes.Direct ? unreadMessageCount : (response.unreadMentionCount ?? 0),
  };
}
