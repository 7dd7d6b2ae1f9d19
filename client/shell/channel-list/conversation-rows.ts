import { chatIconOf, groupSizeOf } from '@client/chat/icons/chat-icon';
import { ChatSectionUtils, SectionView, Unreads } from '@client/chat/screen-state/chat-section-utils';
import { runningCallSize } from '@client/chat/store/calls/running-call';
import { ShownChat } from '@client/chat/store/shown-records';
import { Icon } from '@client/ui-kit/icons';
import { CallSession } from '@common/protocol/call-records';
import { ChatTypes } from '@common/protocol/chat-enums';
import { User, UserStatus } from '@common/protocol/people-records';

import { getDmDisplayName } from './conversation/dm-display-name';

/** One chat as the list shows it. */
export interface ConversationRow {
  readonly id: string;
  readonly chat: ShownChat;
  /** The symbol of a channel; missing for direct messages, which show a face. */
  readonly icon?: Icon;
  readonly tooltip: string;
  readonly isUnread: boolean;
  readonly mentionCount: number;
  /** A note that there is a call here, or that the other person is in one elsewhere. */
  readonly callHint?: string;
  readonly status?: UserStatus;
  readonly canHide: boolean;
}

export interface SectionRows {
  readonly id: string;
  readonly section: SectionView;
  readonly rows: readonly ConversationRow[];
  /** Muted chats don't count. */
  readonly isUnread: boolean;
  readonly mentionCount: number;
}

/** The data, besides the chats, that rows depend on. */
export interface RowSources {
  readonly unreads: Unreads;
  readonly currentUserId: string | undefined;
  readonly usersMap: ReadonlyMap<string, User>;
  /** The person whose face a direct message shows. */
  readonly displayUserIds: ReadonlyMap<string, string | undefined>;
  readonly zibChats: ReadonlyMap<string, boolean>;
  readonly callSessions: ReadonlyMap<string, CallSession>;
}

type Marks = Pick<ConversationRow, 'isUnread' | 'mentionCount' | 'callHint'>;

export function conversationRow(chat: ShownChat, sources: RowSources): ConversationRow {
  const own = sources.unreads.byChat.get(chat.id);
  const threads = sources.unreads.inThreads.get(chat.id);
  const marks = {
    isUnread: Boolean(own?.unreadMessageCount || threads?.messages),
    mentionCount: (own?.unreadMentionCount ?? 0) + (threads?.mentions ?? 0),
    callHint: runningCallSize(chat, sources.callSessions) > 0 ? 'Call in progress' : undefined,
  };
  return chat.type === ChatTypes.Direct ? directRow(chat, marks, sources) : channelRow(chat, marks);
}

const channelRows = new WeakMap<ShownChat, ConversationRow>();

/**
 * The row of a channel. It depends only on the channel and its marks, so a message elsewhere doesn't create
 * hundreds of new rows.
 */
function channelRow(chat: ShownChat, marks: Marks): ConversationRow {
  const held = channelRows.get(chat);
  if (
    held?.isUnread === marks.isUnread &&
    held.mentionCount === marks.mentionCount &&
    held.callHint === marks.callHint
  ) {
    return held;
  }
  const row: ConversationRow = {
    id: chat.id,
    chat,
    icon: chatIconOf(chat, true),
    tooltip: chat.name,
    ...marks,
    canHide: false,
  };
  channelRows.set(chat, row);
  return row;
}

function directRow(chat: ShownChat, marks: Marks, sources: RowSources): ConversationRow {
  const other =
    groupSizeOf(chat) === 0 ? sources.usersMap.get(sources.displayUserIds.get(chat.id) ?? '') : undefined;
  const isOtherInCall = other !== undefined && other.id !== sources.currentUserId && other.isInCall;
  return {
    id: chat.id,
    chat,
    tooltip: getDmDisplayName(chat, sources.currentUserId, sources.usersMap),
    ...marks,
    // Every message in a direct message counts as a mention, but muted ones show no number.
    mentionCount: chat.isMuted ? 0 : marks.mentionCount,
    callHint: marks.callHint ?? (isOtherInCall ? 'In a call' : undefined),
    status: other?.currentStatus ?? undefined,
    canHide: canHide(chat, sources),
  };
}

/**
 * Whether a direct message can be hidden. Notes to oneself and messages of the product itself always show,
 * but not chats that all others have left.
 */
export function canHide(
  { id, type, memberships = [] }: ShownChat,
  { zibChats }: Pick<RowSources, 'zibChats'>,
): boolean {
  return type === ChatTypes.Direct && memberships.length > 1 && !zibChats.get(id);
}

export function sectionRows(section: SectionView, sources: RowSources): SectionRows {
  const { unreadCount, mentionCount } = ChatSectionUtils.calculateSpaceUnreadCounts(
    [section],
    sources.unreads,
  );
  return {
    id: section.id,
    section,
    rows: section.channels.map((chat) => conversationRow(chat, sources)),
    isUnread: unreadCount > 0,
    mentionCount,
  };
}
