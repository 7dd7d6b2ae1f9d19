import { Service } from '@angular/core';

import { RecentSearchSummary, SearchFilter, SearchResultsPage } from '@common/protocol/search-records';

import { FeatureApi } from '../feature-api';
import { path } from '../path';

const RECENT_SEARCHES = 'v1/orgs/[org]/search/recents';

/** The REST client of the search in messages and files, and of what was searched last. */
@Service()
export class SearchApi extends FeatureApi {
  searchMessages(filter: SearchFilter): Promise<SearchResultsPage> {
    return this.post('v1/orgs/[org]/search/messages', filter);
  }

  searchFiles(filter: SearchFilter): Promise<SearchResultsPage> {
    return this.post('v1/orgs/[org]/search/files', filter);
  }

  getSearchHistory(
    searchesCount = 5,
    maxFilesCount = 15,
    maxMentionsCount = 10,
  ): Promise<RecentSearchSummary> {
    const params = { searchesCount, maxFilesCount, maxMentionsCount };
    return this.get(`${RECENT_SEARCHES}/summary`, { params });
  }

  clearSearchHistory(): Promise<unknown> {
    return this.delete(RECENT_SEARCHES);
  }

  removeSearchHistoryItem(searchId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/search/recents/${searchId}`);
  }
}
