import { HttpInterceptorFn, HttpResponse } from '@angular/common/http';
import { inject } from '@angular/core';
import { tap } from 'rxjs';

import { EtagService } from './etag.service';

/** Says with each write which version of the record it changes. */
export const etagInterceptor: HttpInterceptorFn = (request, next) => {
  if (!request.url.includes('api/')) {
    return next(request);
  }
  const etags = inject(EtagService);
  const etag = ['PUT', 'PATCH'].includes(request.method) ? etags.getEtag(request.urlWithParams) : undefined;
  return next(etag ? request.clone({ setHeaders: { 'If-Match': etag } }) : request).pipe(
    tap((event) => {
      if (event instanceof HttpResponse) {
        etags.processResponse(event);
      }
    }),
  );
};
