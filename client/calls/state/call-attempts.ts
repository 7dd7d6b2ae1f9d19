import { inject } from '@angular/core';

import { LoggerService } from '@client/core/logging/logger.service';

/**
 * Makes a function that tells whether something in the call has worked. A failure needs no toast of its own: the person
 * has been told what to allow, has cancelled, or sees that the call is being reconnected. Use it in a field.
 */
export function callAttempts(): (work: Promise<unknown>) => Promise<boolean> {
  const logger = inject(LoggerService);
  return async (work) => {
    try {
      await work;
      return true;
    } catch (error) {
      logger.debug('[CallFacade] An action in the call has failed', error);
      return false;
    }
  };
}
