import { effect, inject, untracked } from '@angular/core';

import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { LoggerService } from '@client/core/logging/logger.service';

import { QueryOrders } from './query-orders';

/** An address may name a call room, in which nobody can meet here yet. For constructors. */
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
