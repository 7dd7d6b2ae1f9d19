import { ChatFile } from '@common/protocol/chat-records';
import { LibraryFileEntry } from '@common/protocol/library-records';
import { RecentSearchSummary, SearchResult, SearchResultsPage } from '@common/protocol/search-records';

/** The results of one kind that have been loaded so far. */
export interface FoundList {
  readonly results: readonly SearchResult[];
  /** The number of hits of the whole search. */
  readonly totalCount: number;
  /** How many of the loaded ones are gone by now. The service no longer counts them in its pages. */
  readonly removed: number;
}

export interface FoundLists {
  readonly messages: FoundList;
  readonly files: FoundList;
  readonly recent: RecentSearchSummary;
}

export const NOTHING_FOUND: FoundList = { results: [], totalCount: 0, removed: 0 };

/**
 * Adds a page. Hits that are there already move to their new place: when new messages match, older ones move on
 * by a page.
 */
export function withPage(list: FoundList, page: SearchResultsPage): FoundList {
  const ids = new Set(page.results.map(({ searchResultId }) => searchResultId));
  const others = list.results.filter(({ searchResultId }) => !ids.has(searchResultId));
  return { ...list, results: [...others, ...page.results], totalCount: page.totalCount };
}

/** A result, a recent file or a recent mention. */
export interface Found {
  readonly channelId: string;
  readonly messageId: string;
  readonly chatFile?: ChatFile;
  readonly libraryFile?: LibraryFileEntry;
}

/** After something was removed that the lists may still show: a file, a message or a whole chat. */
export function withoutGone(
  { messages, files, recent }: FoundLists,
  isGone: (found: Found) => boolean,
): FoundLists {
  const stays = (found: Found) => !isGone(found);
  const stillFound = (list: FoundList): FoundList => {
    const results = list.results.filter(stays);
    const removed = list.results.length - results.length;
    return removed
      ? { results, totalCount: Math.max(0, list.totalCount - removed), removed: list.removed + removed }
      : list;
  };
  return {
    messages: stillFound(messages),
    files: stillFound(files),
    recent: {
      ...recent,
      sentFiles: recent.sentFiles.filter(stays),
      receivedFiles: recent.receivedFiles.filter(stays),
      mentions: recent.mentions.filter(({ id, chatId }) => stays({ messageId: id, channelId: chatId })),
    },
  };
}
