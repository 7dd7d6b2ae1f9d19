import { Injector, effect, inject, runInInjectionContext, untracked } from '@angular/core';

import { Features } from '@client/core/features/features';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';

import { QueryOrders } from './query-orders';
import './shell-places';

/** Carries out what parameters of the address ask features to do. Call it in a constructor. */
export function followAddressOrders(): void {
  const injector = inject(Injector);
  const entries = inject(Features).at('addressOrders');
  const flags = inject(LaunchDarklyFacade);
  const orders = inject(QueryOrders);

  effect(() => {
    const params = orders.params();
    if (!flags.hasLoadedFlags()) {
      return;
    }
    for (const { parameter, details = [], run } of entries()) {
      const value: unknown = params[parameter];
      if (value) {
        untracked(() => {
          orders.take(parameter, ...details);
          const given = details.filter((name) => params[name]).map((name) => [name, String(params[name])]);
          runInInjectionContext(injector, () => run(String(value), Object.fromEntries(given)));
        });
      }
    }
  });
}
