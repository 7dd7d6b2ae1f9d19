import { CollectionState, newCollection } from '@client/core/facade/collection-state';
import { ChannelNotificationSettings } from '@common/protocol/chat-records';

import { MessageCache, emptyCache } from './messages/history/message-cache';
import { ShownMessage, ShownThread } from './shown-records';

/** What the client holds of one chat beside its record. */
export interface ChannelState extends MessageCache {
  readonly threadSummaries: CollectionState<ShownThread>;
  readonly pinnedMessages: CollectionState<ShownMessage>;
  readonly channelNotificationsSettings: Partial<ChannelNotificationSettings>;
  readonly usersTyping: readonly string[];
}

export const initialChannelState: ChannelState = {
  ...emptyCache,
  threadSummaries: newCollection<ShownThread>(),
  pinnedMessages: newCollection<ShownMessage>({ isPaged: true }),
  channelNotificationsSettings: {},
  usersTyping: [],
};
