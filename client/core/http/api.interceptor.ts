import {
  HttpErrorResponse,
  HttpHandlerFn,
  HttpInterceptorFn,
  HttpRequest,
  HttpResponse,
} from '@angular/common/http';
import { Injector, inject } from '@angular/core';
import { catchError, from, switchMap, tap, throwError } from 'rxjs';

import { WindowToken } from '../environment/window-token';
import { LocationConfigService } from '../location/location-config.service';
import { LoggerService } from '../logging/logger.service';
import { ErrorUtils } from '../utils/error-utils';
import { PageUse } from '../window/page-use';
import { absenceContext } from './absence-context';
import { Sender, Senders } from './senders';
import { withTimeLimit } from './time-limit';
import { TokenRecovery } from './token-recovery';
import { visitorTokenContext } from './visitor-token-context';

const LONG_AGO = 'Sat, 01 Jan 2000 00:00:00 GMT';
const UNCACHED = { 'Cache-Control': 'no-cache', Pragma: 'no-cache', Expires: LONG_AGO };

/**
 * The index page asks for this while the client's scripts load. Browsers give that answer only to a request without a
 * condition. Once the network has gone, it no longer tells whether the service can be reached.
 */
const PRELOADED = 'api/deployment';

/** Tells the service that the request is no sign of somebody using the session. */
const UNATTENDED = { 'X-Unattended': 'true' };

/** For these paths a 401 is about the link in a mail and not about the session. */
const UNAUTHORIZED_EXEMPT_PATHS = ['magic_links/discovery', 'magic_links/authenticate'];

/** Sends a client's relative request to the service, as the person who made it. */
export const apiInterceptor: HttpInterceptorFn = (original, handler) => {
  const { request, next } = withTimeLimit(original, handler);
  if (request.url === 'version.txt' || request.url.includes('openid-configuration')) {
    return next(request);
  }
  const { baseApiUrl } = inject(LocationConfigService);
  const logger = inject(LoggerService);

  const visitorToken = request.context.get(visitorTokenContext);
  if (visitorToken) {
    const url = baseApiUrl + request.url;
    return next(withToken(request.clone({ url }), visitorToken)).pipe(
      catchError((error: HttpErrorResponse) => {
        logger.warn(`Visitor API ${request.method} Response (${error.status}) from ${url}`);
        return throwError(() => error);
      }),
    );
  }

  const injector = inject(Injector);
  const senders = inject(Senders);
  const sender = senders.of(request);
  const token = senders.tokenOf(sender);
  const url = baseApiUrl + addressed(request.url, sender);
  const setHeaders = { ...uncached(request), ...(inject(PageUse).isUnattended && UNATTENDED) };
  const sent = withToken(request.clone({ url, setHeaders }), token);
  const startedAt = performance.now();
  const outcome = (status: number) =>
    `API ${request.method} Response (${status}) from ${url} [${Math.round(performance.now() - startedAt)}ms]`;

  logger.debug(`API ${request.method} Request to ${url}`);
  return next(sent).pipe(
    tap((event) => {
      if (event instanceof HttpResponse) {
        logger.debug(outcome(event.status));
      }
    }),
    catchError((error: HttpErrorResponse) => {
      if (error.status === 404 && request.context.get(absenceContext)) {
        logger.debug(outcome(error.status));
        return throwError(() => error);
      }
      if (error.status !== 401 || UNAUTHORIZED_EXEMPT_PATHS.some((path) => url.includes(path))) {
        logger.error(outcome(error.status));
        return throwError(() => error);
      }
      logger.error(outcome(error.status), ErrorUtils.extractErrorMessage(error.error));
      // Injected only now, because the recovery needs the session service, which sends requests itself.
      const recovery = injector.get(TokenRecovery);
      return from(recovery.tokenInPlaceOf(token, sender, url)).pipe(
        switchMap((renewed) =>
          renewed ? sendAgain(sent, next, renewed, recovery, logger) : throwError(() => error),
        ),
      );
    }),
  );
};

/** Keeps caches from answering a read, so that it always reaches the service. */
function uncached({ method, url }: HttpRequest<unknown>): Record<string, string> {
  if (method !== 'GET') {
    return {};
  }
  return url === PRELOADED && inject(WindowToken).navigator.onLine
    ? UNCACHED
    : { ...UNCACHED, 'If-Modified-Since': LONG_AGO };
}

function sendAgain(
  request: HttpRequest<unknown>,
  next: HttpHandlerFn,
  token: string,
  recovery: TokenRecovery,
  logger: LoggerService,
) {
  logger.debug(`Retrying ${request.method} ${request.url} with refreshed token`);
  return next(withToken(request, token)).pipe(
    catchError((error: HttpErrorResponse) => {
      if (error.status === 401) {
        recovery.giveUp(token, 'Retried request still got 401, logging out.');
      }
      return throwError(() => error);
    }),
  );
}

function withToken<T>(request: HttpRequest<T>, token: string | undefined): HttpRequest<T> {
  return token ? request.clone({ setHeaders: { Authorization: `Bearer ${token}` } }) : request;
}

/**
 * Puts the sender's org and user into a path. Without a session the placeholders stay, and the service
 * refuses the request.
 */
function addressed(url: string, { orgId, userId }: Sender): string {
  return url
    .replace('[org]', (placeholder) => (orgId ? encodeURIComponent(orgId) : placeholder))
    .replace('[user]', (placeholder) => (userId ? encodeURIComponent(userId) : placeholder));
}
