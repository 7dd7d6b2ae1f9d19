/*
 * Turns raw list items into the texts, icons and rights that the files panel shows. `groupFiles`
 * sorts items into date buckets and builds a row for each, and `resolveItem` decides on the way
 * whether a linked copy can be shown as a file. `infoRows` later derives the details dialog from a
 * finished row. The functions keep no state: what they need besides the items comes in through
 * `RowSurroundings` or `ChatCopy`, so equal input on the same day gives equal rows.
 */
import { FileUtils } from '@client/core/files/file-utils';
import { HistoryBucket, groupByHistoryBucket } from '@client/core/dates/history-buckets';
import { Icon } from '@client/ui-kit/icons';
import { ChannelFileItem } from '@common/protocol/channel-file-records';
import { ChatFile } from '@common/protocol/chat-records';
import { LibraryFileEntry, LibraryFileStatus } from '@common/protocol/library-records';

import { libraryEntryToChatFile, libraryPathLabel } from '../library-store/library-entries';
import { AttachmentUtils } from '../records/attachment-utils';
import { itemKeyOf } from './file-items';

/** How the texts of the panel refer to the conversation. */
export interface ChatCopy {
  readonly isChannel: boolean;
  /** "#general", or the names of the people. */
  readonly label: string;
}

/**
 * For a channel labelled "#general" this gives "#general" and `nounOf` gives "channel". For other
 * chats the names of the people are left out.
 */
export const placeOf = ({ isChannel, label }: ChatCopy) => (isChannel ? label : 'this conversation');
export const nounOf = ({ isChannel }: ChatCopy) => (isChannel ? 'channel' : 'conversation');

/** A list item together with its library file if it is a linked copy. */
export interface ResolvedItem {
  readonly key: string;
  readonly item: ChannelFileItem;
  /** Null while a linked copy is loading, and if it can't be opened. */
  readonly file: ChatFile | null;
  /** Null for a file of the chat itself. */
  readonly linkedStatus: LibraryFileStatus | 'Loading' | null;
  /**
   * Stays set when the status isn't Available, although `file` is null then.
   */
  readonly linkedEntry: LibraryFileEntry | null;
}

export interface ChannelFileRow extends ResolvedItem {
  readonly sourceLabel: string | null;
  readonly name: string;
  readonly icon: Icon;
  readonly senderName: string;
  readonly subLine: string;
  readonly threadLabel: string | null;
  readonly isPinned: boolean;
  readonly ariaLabel: string;
  readonly isMine: boolean;
  readonly canDelete: boolean;
}

/**
 * `key` and `label` are those of the date bucket that the rows fell into.
 */
export interface ChannelFileGroup extends Pick<HistoryBucket, 'key' | 'label'> {
  readonly rows: readonly ChannelFileRow[];
}

/**
 * Tells files of the chat from linked copies by `libraryFileId`. A linked copy gets a `file` just
 * when its entry is available, so code that needs the file must handle null.
 */
export function resolveItem(
  item: ChannelFileItem,
  library: ReadonlyMap<string, LibraryFileEntry>,
): ResolvedItem {
  const key = itemKeyOf(item);
  if (!item.libraryFileId) {
    return { key, item, file: item.chatFile, linkedStatus: null, linkedEntry: null };
  }
  // The entry of the store wins over the one that came with the item, so a later change in the
  // library shows without reloading the list. If neither is there, the status becomes 'Loading'.
  const linkedEntry = library.get(item.libraryFileId) ?? item.libraryFile ?? null;
  const isAvailable = linkedEntry?.status === LibraryFileStatus.Available;
  return {
    key,
    item,
    file: isAvailable ? libraryEntryToChatFile(linkedEntry, item.sentByUserId) : null,
    linkedStatus: linkedEntry?.status ?? 'Loading',
    linkedEntry,
  };
}

/** What the rows depend on beside their items. */
export interface RowSurroundings {
  readonly today: Date;
  readonly currentUserId: string | undefined;
  /**
   * Applies to files that the current user sent, `canDeleteAny` to those of others as well.
   */
  readonly canDeleteOwn: boolean;
  readonly canDeleteAny: boolean;
  readonly library: ReadonlyMap<string, LibraryFileEntry>;
  readonly userNames: ReadonlyMap<string, string>;
  readonly threadNames: ReadonlyMap<string, { readonly name: string }>;
}

/**
 * Keyed by library status. A status without an entry here, such as 'Loading', falls through to the
 * loading text in `rowOf`.
 */
const UNAVAILABLE_NAMES: Readonly<Record<string, string>> = {
  NoAccess: "You don't have access to this file",
  Deleted: 'This file was deleted',
};

/**
 * The formatters are created once, because constructing an Intl formatter costs far more than
 * using it. They format in the local time zone.
 */
const dayAndMonth = new Intl.DateTimeFormat('en-US', { month: 'short', day: 'numeric' });
const fullDay = new Intl.DateTimeFormat('en-US', { dateStyle: 'medium' });
const dayAndTime = new Intl.DateTimeFormat('en-US', { dateStyle: 'medium', timeStyle: 'short' });

/**
 * The two most recent buckets use their own label. For older files the year is shown if it isn't
 * the current one: in 2024, a file of March 12, 2024 gives "Mar 12" and one of March 12, 2023
 * gives "Mar 12, 2023".
 */
function dateLabel(date: Date, bucket: HistoryBucket, today: Date): string {
  if (bucket.key === 'Today' || bucket.key === 'Yesterday') {
    return bucket.label;
  }
  return (date.getFullYear() === today.getFullYear() ? dayAndMonth : fullDay).format(date);
}

const sentAt = ({ sentDateTime }: ChannelFileItem) => new Date(sentDateTime);

/** Groups the rows under headings such as "Yesterday", in the order of the list. */
export function groupFiles(
  items: readonly ChannelFileItem[],
  around: RowSurroundings,
): readonly ChannelFileGroup[] {
  // Buckets and row dates are derived from the same `today`, so a row can't contradict its
  // heading.
  return groupByHistoryBucket(items, sentAt, around.today).map((bucket) => ({
    key: bucket.key,
    label: bucket.label,
    rows: bucket.items.map((item) => rowOf(item, dateLabel(sentAt(item), bucket, around.today), around)),
  }));
}

function rowOf(item: ChannelFileItem, date: string, around: RowSurroundings): ChannelFileRow {
  const resolved = resolveItem(item, around.library);
  const { file, linkedStatus, linkedEntry } = resolved;
  const { sentByUserId, threadId, isMessagePinned } = item;
  // While the user id is unknown, no file counts as the user's own.
  const isMine = Boolean(around.currentUserId) && sentByUserId === around.currentUserId;
  const senderName = isMine ? 'You' : (around.userNames.get(sentByUserId) ?? 'Unknown user');
  // A name of just spaces becomes empty and is then treated like a missing one, which gives "in a
  // thread".
  const threadName = threadId ? around.threadNames.get(threadId)?.name.trim() : undefined;
  const sourceLabel = linkedStatus === 'Available' && linkedEntry ? libraryPathLabel(linkedEntry) : null;
  // The file name comes first, then the text for the status, then the loading text.
  const name = file?.fileName ?? UNAVAILABLE_NAMES[linkedStatus ?? ''] ?? 'Loading file…';
  // `canDelete` is false for announcement files whatever the rights are. The parts of `ariaLabel`
  // that don't apply are dropped before joining, for example "plan.pdf, sent by You, Yesterday,
  // pinned".
  return {
    ...resolved,
    sourceLabel,
    name,
    icon: AttachmentUtils.fileTypeIcon(file?.mimeType),
    senderName,
    subLine: `${senderName} · ${date}`,
    threadLabel: threadId ? threadName || 'in a thread' : null,
    isPinned: isMessagePinned,
    isMine,
    canDelete: !file?.isAnnouncementFile && (around.canDeleteAny || (around.canDeleteOwn && isMine)),
    ariaLabel: [
      `${name}, sent by ${senderName}, ${date}`,
      threadId && (threadName ? `in thread ${threadName}` : 'in a thread'),
      sourceLabel && `linked from ${sourceLabel}`,
      isMessagePinned && 'pinned',
    ]
      .filter(Boolean)
      .join(', '),
  };
}

export interface InfoRow {
  readonly label: string;
  readonly value: string;
}

/**
 * Returns an empty list for a row without a file, so a copy that is loading or can't be opened has
 * no details.
 */
export function infoRows(row: ChannelFileRow, chat: ChatCopy): readonly InfoRow[] {
  const { file, item, sourceLabel, isMine, senderName } = row;
  if (!file) {
    return [];
  }
  // An unknown size is formatted as 0. The two rows about the library appear just for an available
  // linked copy, since `sourceLabel` is null otherwise.
  return [
    { label: 'Type', value: AttachmentUtils.typeLabel(file) },
    { label: 'Size', value: FileUtils.formatFileSize(file.fileSize ?? 0) },
    {
      label: chat.isChannel ? 'Channel' : 'Conversation',
      value: item.threadId ? `A thread in ${chat.label}` : chat.label,
    },
    ...(sourceLabel
      ? [
          { label: 'Linked to', value: sourceLabel },
          { label: 'Updates', value: 'Changes to the library file update this copy automatically.' },
        ]
      : []),
    { label: 'Sent', value: `${dayAndTime.format(sentAt(item))} by ${isMine ? 'you' : senderName}` },
    {
      label: 'Access',
      value: chat.isChannel ? `Members of ${chat.label}` : 'People in this conversation',
    },
  ];
}
