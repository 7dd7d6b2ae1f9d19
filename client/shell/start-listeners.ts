import { Injector, effect, inject, runInInjectionContext, untracked } from '@angular/core';

import { Features } from '@client/core/features/features';

import { Listener } from './shell-places';

/** Starts the listeners of the features, each as soon as its flags are on. */
export function startListeners(): void {
  const injector = inject(Injector);
  const listeners = inject(Features).at('listeners');
  const started = new Set<Listener>();

  effect(() => {
    for (const listener of listeners()) {
      if (!started.has(listener)) {
        started.add(listener);
        untracked(() => runInInjectionContext(injector, listener.start));
      }
    }
  });
}
