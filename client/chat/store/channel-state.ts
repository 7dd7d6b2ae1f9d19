import { CollectionState, newCollection } from '@client/core/facade/collection-state';
import { ChannelNotificationSettings, ChatMessage, ChatThreadSummary } from '@common/protocol/chat-records';

import { MessageCache, emptyCache } from './messages/history/message-cache';

/** What the client holds of one chat beside its record. */
export interface ChannelState extends MessageCache {
  readonly threadSummaries: CollectionState<ChatThreadSummary>;
  readonly pinnedMessages: CollectionState<ChatMessage>;
  readonly channelNotificationsSettings: Partial<ChannelNotificationSettings>;
  readonly usersTyping: readonly string[];
}

export const initialChannelState: ChannelState = {
  ...emptyCache,
  threadSummaries: newCollection<ChatThreadSummary>(),
  pinnedMessages: newCollection<ChatMessage>({ isPaged: true }),
  channelNotificationsSettings: {},
  usersTyping: [],
};
