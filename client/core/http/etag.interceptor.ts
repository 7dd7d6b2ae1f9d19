import { HttpContextToken, HttpErrorResponse, HttpInterceptorFn, HttpResponse } from '@angular/common/http';
import { inject } from '@angular/core';
import { catchError, of, tap, throwError } from 'rxjs';

import { EtagService } from './etag.service';

/** Earlier answers by address, for long lists: the service needn't send them again while they are the same. */
export const knownAnswers = new HttpContextToken<Map<string, HttpResponse<unknown>> | undefined>(
  () => undefined,
);

/**
 * Tells the service with each write which version of the record it changes, and with some reads which answer is known
 * already.
 */
export const etagInterceptor: HttpInterceptorFn = (request, next) => {
  if (!request.url.includes('api/')) {
    return next(request);
  }
  const etags = inject(EtagService);
  const etag = ['PUT', 'PATCH'].includes(request.method) ? etags.getEtag(request.urlWithParams) : undefined;
  const answers = request.context.get(knownAnswers);
  const known = answers?.get(request.urlWithParams);
  const knownEtag = known?.headers.get('ETag');
  const setHeaders = { ...(etag && { 'If-Match': etag }), ...(knownEtag && { 'If-None-Match': knownEtag }) };
  return next(request.clone({ setHeaders })).pipe(
    tap((event) => {
      if (event instanceof HttpResponse) {
        etags.processResponse(event);
        answers?.set(request.urlWithParams, event);
      }
    }),
    catchError((error: HttpErrorResponse) =>
      known && error.status === 304 ? of(known) : throwError(() => error),
    ),
  );
};
