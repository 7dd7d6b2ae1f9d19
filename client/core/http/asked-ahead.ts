import { HttpEvent, HttpHandlerFn, HttpInterceptorFn, HttpRequest } from '@angular/common/http';
import { Service, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { EMPTY, Observable, catchError, merge, shareReplay, tap } from 'rxjs';

import '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';
import { Identity } from '../session/identity';

/** The time for which an answer is kept. Whoever needs it only later, as after a long sign-in, gets a new one. */
const MAX_AGE_MS = 10_000;

/**
 * Reads what the page is going to need, while it can't use it yet. When the same person then asks for the same, they get
 * that answer, once, or a new one if it has failed.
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

  answer(
    request: HttpRequest<unknown>,
    next: HttpHandlerFn,
    userId: string | undefined,
  ): Observable<HttpEvent<unknown>> {
    const key = `${request.method} ${request.urlWithParams} ${userId}`;
    const known = this.answers.get(key);
    if (!this.isAsking) {
      this.answers.delete(key);
      return known?.pipe(catchError(() => next(request))) ?? next(request);
    }
    const ask = () => {
      const forget = () => this.answers.delete(key);
      setTimeout(forget, MAX_AGE_MS);
      return next(request.clone({ timeout: MAX_AGE_MS })).pipe(tap({ error: forget }), shareReplay(1));
    };
    const answer = known ?? ask();
    this.answers.set(key, answer);
    // The failure of a request that nobody needs yet must not end the session.
    return answer.pipe(catchError(() => EMPTY));
  }
}

/** Stands last, where requests have their full address. */
export const askedAheadInterceptor: HttpInterceptorFn = (request, next) =>
  inject(AskedAhead).answer(request, next, untracked(inject(Identity).userId));
