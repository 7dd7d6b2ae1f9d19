import {
  RecentFile,
  RecentSearchSummary,
  SearchResult,
  SearchResultsPage,
} from '@client/core/records/search-records';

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

const without = (list: FoundList, isGone: (result: SearchResult) => boolean): FoundList => {
  const results = list.results.filter((result) => !isGone(result));
  const removed = list.results.length - results.length;
  return removed
    ? { results, totalCount: Math.max(0, list.totalCount - removed), removed: list.removed + removed }
    : list;
};

/** After an attachment was removed from its message. */
export function withoutFile({ messages, files, recent }: FoundLists, fileId: string): FoundLists {
  const stays = ({ chatFile }: RecentFile) => chatFile.id !== fileId;
  return {
    messages,
    files: without(files, ({ chatFile }) => chatFile?.id === fileId),
    recent: {
      ...recent,
      sentFiles: recent.sentFiles.filter(stays),
      receivedFiles: recent.receivedFiles.filter(stays),
    },
  };
}

/** After a message was deleted, with its files. */
export function withoutMessage({ messages, files, recent }: FoundLists, messageId: string): FoundLists {
  const isGone = (item: { readonly messageId: string }) => item.messageId === messageId;
  return {
    messages: without(messages, isGone),
    files: without(files, isGone),
    recent: {
      ...recent,
      sentFiles: recent.sentFiles.filter((file) => !isGone(file)),
      receivedFiles: recent.receivedFiles.filter((file) => !isGone(file)),
      mentions: recent.mentions.filter(({ id }) => id !== messageId),
    },
  };
}
