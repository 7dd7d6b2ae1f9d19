import { PageTitleUtils } from '@client/core/router-state/page-title-utils';
import type { HistorySnapshot } from '@common/desktop/desktop-bridge';
import { InternalChat } from '@common/protocol/chat-records';

/** The number of entries in the menu; "back" and "forward" don't go further, either. */
const SHOWN_ENTRIES = 5;

export interface HistoryEntry {
  readonly url: string;
  readonly title: string;
  readonly mode: 'auth' | 'search' | 'channel' | 'thread';
  /** Entries that the menu leaves out, and that "back" and "forward" skip. */
  readonly shouldHide: boolean;
  readonly channel?: InternalChat;
  readonly thread?: InternalChat;
}

/** The window's history with the names of chats. Pages that are neither a chat nor a search are hidden. */
export function historyEntries(
  { entries }: HistorySnapshot,
  chats: ReadonlyMap<string, InternalChat>,
): readonly HistoryEntry[] {
  return entries.map((entry, index) => {
    const page = pageOf(entry.url, chats);
    return {
      ...entry,
      ...page,
      shouldHide: page.mode === 'auth' || index < entries.length - SHOWN_ENTRIES,
    };
  });
}

/** The nearest entry before or after the active one that isn't hidden. */
export function nearestShown(
  entries: readonly HistoryEntry[],
  activeIndex: number,
  direction: 'back' | 'forward',
): number | undefined {
  const isShown = ({ shouldHide }: HistoryEntry) => !shouldHide;
  const index =
    direction === 'back'
      ? entries.slice(0, activeIndex).findLastIndex(isShown)
      : entries.findIndex((entry, position) => position > activeIndex && isShown(entry));
  return index < 0 ? undefined : index;
}

type Page = Pick<HistoryEntry, 'mode' | 'channel' | 'thread'> & { readonly title?: string };

function pageOf(url: string, chats: ReadonlyMap<string, InternalChat>): Page {
  const [first = '', second = '', third = ''] = segmentsOf(url);
  if (first === 'search') {
    return { mode: 'search' };
  }
  const channel = chats.get(first);
  if (!channel) {
    return { mode: 'auth' };
  }
  const thread = chats.get(third);
  const { name } = channel;
  switch (second) {
    case 'create-thread':
      return { mode: 'thread', channel, thread, title: PageTitleUtils.nameThreadCreatePage(name) };
    case 'threads':
      return {
        mode: 'thread',
        channel,
        thread,
        title: thread
          ? PageTitleUtils.nameThreadPage(name, thread.name)
          : PageTitleUtils.nameThreadsPage(name),
      };
    case 'members':
      return { mode: 'channel', channel, thread, title: PageTitleUtils.nameMembersPage(name) };
    default:
      return { mode: 'channel', channel, thread, title: PageTitleUtils.nameChannelPage(name) };
  }
}

/** The desktop app has its routes after the "#" of the address. */
function segmentsOf(url: string): string[] {
  const route = url.slice(url.indexOf('#/') + 1);
  return route.replace(/\?.*$/, '').split('/').filter(Boolean);
}
