import { inject } from '@angular/core';

import { FirstScreen } from './first-screen';

/**
 * Loads code soon after the first screen, for what may have to show at any moment without anybody asking for it. A page
 * can stay open for days, and once a newer client is deployed, the files of this one are gone.
 */
export function loadEarly(...loads: readonly (() => Promise<unknown>)[]): void {
  void inject(FirstScreen)
    .idle()
    // What fails is loaded again when it is needed.
    .then(() => Promise.allSettled(loads.map((load) => load())));
}
