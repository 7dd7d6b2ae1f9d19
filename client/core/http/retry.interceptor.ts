import { HttpErrorResponse, HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';
import { defer, finalize, map, race, retry, throwError, timer } from 'rxjs';

import { DataBusEvents } from '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';
import { LoggerService } from '../logging/logger.service';
import { retryContext } from './retry-context';

const RETRY_DELAYS_MS = [1000, 2000, 4000, 8000];
/** Status 0 means that no answer arrived at all. */
const RETRYABLE_STATUSES = [0, 502, 503, 504];

export function isRetryableError(error: unknown): error is HttpErrorResponse {
  return error instanceof HttpErrorResponse && RETRYABLE_STATUSES.includes(error.status);
}

/**
 * Repeats requests that a short outage has broken. Each attempt gets a current token; after a log-out or a
 * switch of orgs there is none.
 */
export const retryInterceptor: HttpInterceptorFn = (request, next) => {
  const mayRetry = request.context.get(retryContext) ?? ['GET', 'HEAD'].includes(request.method);
  if (!mayRetry) {
    return next(request);
  }
  const logger = inject(LoggerService);
  const reset$ = inject(ServiceBus).on(DataBusEvents.ResetData);

  return defer(() => {
    let wasReset = false;
    const watch = reset$.subscribe(() => (wasReset = true));
    return defer(() => next(request)).pipe(
      retry({
        count: RETRY_DELAYS_MS.length,
        delay: (error: unknown, attempt) => {
          if (wasReset || !isRetryableError(error)) {
            return throwError(() => error);
          }
          const delay = RETRY_DELAYS_MS[attempt - 1] ?? 0;
          logger.warn(
            `Retrying ${request.method} ${request.url} after ${error.status} in ${delay}ms (${attempt}/${RETRY_DELAYS_MS.length})`,
          );
          const givenUp$ = reset$.pipe(
            map(() => {
              throw error;
            }),
          );
          return race(timer(delay), givenUp$);
        },
      }),
      finalize(() => watch.unsubscribe()),
    );
  });
};
