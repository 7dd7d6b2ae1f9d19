import { effect, inject, untracked } from '@angular/core';

import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { LoggerService } from '@client/core/logging/logger.service';

import { QueryOrders } from './query-orders';
import { ShellOpeners } from './shell-openers';

/** Joins the call room that an address names. For constructors. */
export function followCallLinks(): void {
  const flags = inject(LaunchDarklyFacade);
  const logger = inject(LoggerService);
  const orders = inject(QueryOrders);
  const { joinCallRoom } = inject(ShellOpeners);
  const hasCalls = flags.hasFlag(FeatureFlag.EnableCalls);
  const hasRooms = flags.hasFlag(FeatureFlag.EnableCallRooms);

  effect(() => {
    const roomId: unknown = orders.params()['callRoom'];
    if (typeof roomId !== 'string' || !flags.hasLoadedFlags()) {
      return;
    }
    untracked(() => {
      orders.take('callRoom');
      if (joinCallRoom && hasCalls() && hasRooms()) {
        joinCallRoom(roomId);
      } else {
        logger.debug('[Shell] Ignoring callRoom query param: call rooms are disabled');
      }
    });
  });
}
