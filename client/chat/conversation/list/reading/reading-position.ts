import { MessageListRow } from '../rows/message-rows';

/** The first and the last row on screen. */
export type RowRange = readonly [first: number, last: number];

export interface ReadingInput {
  readonly rows: readonly MessageListRow[];
  /** -1 when everything has been read. */
  readonly firstUnread: number;
  /** Undefined until the list has found out which rows are on screen. */
  readonly visible: RowRange | undefined;
  /** The newest message that the person has had before their eyes. */
  readonly seenUntil: string;
  readonly isSeen: boolean;
  readonly loadedAllMessages: boolean;
}

/** How much lies unread above and below the screen, and up to when the chat has been read. */
export interface ReadingPosition {
  /** "unknown" while older unread messages aren't loaded. */
  readonly above: number | 'unknown';
  readonly below: number;
  readonly readUntil?: string;
}

const NOTHING_UNREAD: ReadingPosition = { above: 0, below: 0 };

/** The newest row that has been seen, -1 for none. */
export const lastSeenRow = (rows: readonly MessageListRow[], seenUntil: string): number =>
  rows.findLastIndex(({ message }) => message.createdDateTime <= seenUntil);

/** Nothing when the position on screen isn't known yet. */
export function readingPosition(input: ReadingInput): ReadingPosition | undefined {
  const { rows, firstUnread, visible, seenUntil, isSeen, loadedAllMessages } = input;
  if (firstUnread < 0) {
    return NOTHING_UNREAD;
  }
  if (!visible) {
    return undefined;
  }
  const [first, last] = visible;
  const above = firstUnread === 0 && !loadedAllMessages ? 'unknown' : Math.max(0, first - firstUnread);
  const lastSeen = rows[lastSeenRow(rows, seenUntil)];
  return {
    above,
    below: Math.max(0, rows.length - Math.max(last + 1, firstUnread)),
    // The read mark only moves once nothing unread is left above the screen.
    ...(isSeen && above === 0 && lastSeen && { readUntil: lastSeen.message.createdDateTime }),
  };
}
