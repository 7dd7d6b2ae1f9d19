import { MessageListRow } from './message-rows';

export interface ReadingInput {
  readonly rows: readonly MessageListRow[];
  readonly visible: ReadonlySet<string>;
  /** Were on screen while the window was active. */
  readonly seen: ReadonlySet<string>;
  readonly windowIsActive: boolean;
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

/** Nothing when the position on screen isn't known yet. */
export function readingPosition(input: ReadingInput): ReadingPosition | undefined {
  const { rows, visible, seen, windowIsActive, loadedAllMessages } = input;
  const firstUnread = rows.findIndex(({ message }) => message.vm?.isFirstUnread);
  if (firstUnread < 0) {
    return NOTHING_UNREAD;
  }
  const first = rows.findIndex(({ message }) => visible.has(message.id));
  const last = rows.findLastIndex(({ message }) => visible.has(message.id));
  if (first < 0) {
    return undefined;
  }
  const above = Math.max(0, first - firstUnread);
  const below = Math.max(0, rows.length - Math.max(last + 1, firstUnread));
  const lastSeen = rows.findLast(({ message }) => seen.has(message.id));
  return {
    above: firstUnread === 0 && !loadedAllMessages ? 'unknown' : above,
    below,
    // The mark only moves once nothing unread is left above.
    ...(windowIsActive && above === 0 && lastSeen && { readUntil: lastSeen.message.createdDateTime }),
  };
}
