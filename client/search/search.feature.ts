import { Injector, inject } from '@angular/core';

import { Feature } from '@client/core/features/features';
import '@client/core/features/file-search';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { importAgain } from '@client/core/utils/async/import-again';
import '@client/shell/shell-places';

const flags = [FeatureFlag.EnableSearch];

/** The search in the messages and files of the org. The left bar has its own link to the page. */
export const search: Feature = {
  pages: [
    {
      order: 10,
      path: 'search',
      title: 'Search',
      flags,
      load: () => importAgain(() => import('./search.component')).then((m) => m.SearchComponent),
    },
  ],
  fileSearches: [
    {
      order: 10,
      flags,
      run: async (text) => {
        const injector = inject(Injector);
        const { SearchState } = await importAgain(() => import('./state/search-state'));
        injector.get(SearchState).openWithQuery(text);
      },
    },
  ],
};
