import { Injector, Signal, computed, inject, runInInjectionContext } from '@angular/core';

import { FeatureEntry, Features } from './features';

/** Opens a search among all files of the org, for lists that show only some of them. */
export interface FileSearch extends FeatureEntry {
  readonly run: (text: string) => void;
}

declare module './features' {
  interface Feature {
    /** Searches among all files. Only the first entry is used. */
    readonly fileSearches?: readonly FileSearch[];
  }
}

/** Opens the search among all files; nothing while there is none. Create it in a field: it uses `inject`. */
export function fileSearch(): Signal<FileSearch['run'] | undefined> {
  const injector = inject(Injector);
  const searches = inject(Features).at('fileSearches');
  return computed(() => {
    const [search] = searches();
    return search && ((text) => runInInjectionContext(injector, () => search.run(text)));
  });
}
