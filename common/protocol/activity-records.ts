import { ChatTypes } from './chat-enums';
import { ChatMessage } from './chat-records';
import { TextOf, textEnum } from './text-enum';

export const ActivityItemType = textEnum('DirectMessage', 'Mention', 'Reply', 'ThreadMessage', 'Reaction');
export type ActivityItemType = TextOf<typeof ActivityItemType>;

/** Something that others did and that concerns the person. */
export interface ActivityItem {
  readonly id: string;
  /** Orders what arrives about one entry: the greater, the newer. */
  readonly version?: number;
  readonly type: ActivityItemType;
  readonly activityDateTime: string;
  readonly chatType: ChatTypes;
  /** The chat of the message: for a message in a thread, the thread. */
  readonly channelId: string;
  /** For a thread, the channel that it belongs to. */
  readonly parentChannelId?: string;
  readonly spaceId?: string;
  readonly messageId: string;
  readonly message: ChatMessage & { readonly orgId?: string };
  /** Only in entries about reactions. */
  readonly reaction?: {
    readonly reactorUserIds: readonly string[];
    readonly emojis: readonly string[];
  };
  readonly isUnread: boolean;
  readonly unreadCount: number;
}

export interface ActivityPageResult {
  readonly items?: readonly ActivityItem[];
  readonly nextCursor?: string;
  readonly hasMore?: boolean;
}

/** How many entries are unread. */
export interface ActivitySummary {
  readonly unreadCount: number;
  readonly dms: number;
  readonly mentions: number;
  readonly threadMessages: number;
  readonly replies: number;
  readonly version: number;
}

export interface ActivityQuery {
  readonly includeDms: boolean;
  readonly includeMentions: boolean;
  readonly includeThreadMessages: boolean;
  readonly includeReplies: boolean;
  readonly includeReactions: boolean;
  readonly onlyShowUnread: boolean;
}
