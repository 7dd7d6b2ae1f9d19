import { HttpEvent, HttpHandlerFn, HttpInterceptorFn, HttpRequest } from '@angular/common/http';
import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { EMPTY, Observable, catchError, merge, shareReplay, tap } from 'rxjs';

import '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';

/**
 * Reads what the page is going to need, while it can't use it yet. Whoever then asks for the same gets that answer, once,
 * or a new one if it has failed.
 */
@Service()
export class AskedAhead {
  private readonly answers = new Map<string, Observable<HttpEvent<unknown>>>();
  private isAsking = false;

  constructor() {
    const bus = inject(ServiceBus);
    // Events may have been missed before the live connection, so those who ask later need a new answer.
    merge(bus.on('FirstSocketConnected'), bus.on('ResetData'))
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.answers.clear());
  }

  /** Resolves to nothing after a failure. Holds only for requests that `read` starts before it waits for anything. */
  ask<Answer>(read: () => Promise<Answer>): Promise<Answer | undefined> {
    this.isAsking = true;
    try {
      return read().catch(() => undefined);
    } finally {
      this.isAsking = false;
    }
  }

  answer(request: HttpRequest<unknown>, next: HttpHandlerFn): Observable<HttpEvent<unknown>> {
    const { urlWithParams } = request;
    if (this.isAsking) {
      const forget = () => this.answers.delete(urlWithParams);
      const answer = next(request).pipe(tap({ error: forget }), shareReplay(1));
      this.answers.set(urlWithParams, answer);
      // The failure of a request that nobody needs yet must not end the session.
      return answer.pipe(catchError(() => EMPTY));
    }
    const answer = request.method === 'GET' ? this.answers.get(urlWithParams) : undefined;
    this.answers.delete(urlWithParams);
    return answer?.pipe(catchError(() => next(request))) ?? next(request);
  }
}

/** Stands last, where requests have their full address. */
export const askedAheadInterceptor: HttpInterceptorFn = (request, next) =>
  inject(AskedAhead).answer(request, next);
