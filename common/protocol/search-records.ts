import { ChatFile, ChatMessage } from './chat-records';
import { LibraryFileEntry } from './library-records';

export interface SearchFilter {
  readonly searchText: string;
  readonly fromUserIds: readonly string[];
  readonly spaceIds: readonly string[];
  readonly channelIds: readonly string[];
  readonly includeDms: boolean;
  readonly fromDateTime?: string;
  readonly toDateTime?: string;
  readonly skip: number;
  readonly top: number;
}

export interface SearchResult {
  readonly searchResultId: string;
  readonly channelId: string;
  readonly spaceId?: string;
  /** For a file this is the message that it was posted with. */
  readonly messageId: string;
  /** Excerpts with each matched term between double asterisks. */
  readonly searchHighlights: readonly string[];
  readonly message?: ChatMessage;
  readonly chatFile?: ChatFile;
  /** In place of `chatFile` if the message links to a file of the org's library. */
  readonly libraryFile?: LibraryFileEntry;
}

export interface SearchResultsPage {
  readonly results: readonly SearchResult[];
  /** The number of hits for the whole query, of which `results` are one page. */
  readonly totalCount: number;
}

export interface RecentSearch {
  readonly id: string;
  readonly searchText: string;
}

export interface RecentFile {
  readonly chatFile?: ChatFile;
  /** In place of `chatFile` if the message links to a file of the org's library. */
  readonly libraryFile?: LibraryFileEntry;
  readonly spaceId?: string;
  readonly channelId: string;
  readonly messageId: string;
}

export interface RecentSearchSummary {
  readonly searches: readonly RecentSearch[];
  readonly sentFiles: readonly RecentFile[];
  readonly receivedFiles: readonly RecentFile[];
  readonly mentions: readonly ChatMessage[];
}
