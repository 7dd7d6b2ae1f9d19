import { effect, inject, untracked } from '@angular/core';

import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { LoggerService } from '@client/core/logging/logger.service';

import { QueryOrders } from './query-orders';

/**
 * Removes the name of a call room from the address. There are no call rooms yet. Call it in a constructor.
 */
export function followCallLinks(): void {
  const flags = inject(LaunchDarklyFacade);
  const logger = inject(LoggerService);
  const orders = inject(QueryOrders);

  effect(() => {
    const roomId: unknown = orders.params()['callRoom'];
    if (typeof roomId === 'string' && flags.hasLoadedFlags()) {
      untracked(() => {
        orders.take('callRoom');
        logger.debug('[Shell] Ignoring callRoom query param: call rooms are disabled');
      });
    }
  });
}
