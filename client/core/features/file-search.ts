import { Injector, Signal, computed, inject, runInInjectionContext } from '@angular/core';

import { FeatureEntry, Features } from './features';

/** Opens a search among all files of the org, for lists that show only some of them. */
export interface FileSearch extends FeatureEntry {
  readonly run: (text: string) => void;
}

declare module './features' {
  interface Feature {
    /** The first one is used. */
    readonly fileSearches?: readonly FileSearch[];
  }
}

/** Searches among all files; nothing while there is no such search. Create it in a field: it uses `inject`. */
export function fileSearch(): Signal<FileSearch['run'] | undefined> {
  const injector = inject(Injector);
  const searches = inject(Features).at('fileSearches');
  return computed(() => {
    const [search] = searches();
    return search && ((text) => runInInjectionContext(injector, () => search.run(text)));
  });
}
