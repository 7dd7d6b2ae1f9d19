/*
 * Turns being alone in a call into a silent wait, then a visible countdown, then an emission on
 * which the subscriber can act. Company or an answer cancels the phase that is running, since
 * `switchMap` drops the old timer, and clears `aloneSeconds`, the state from which the warning is
 * derived.
 */
import { Service, computed, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';
import { Observable, Subject, filter, map, of, startWith, switchMap, takeWhile, tap, timer } from 'rxjs';

import { SoundType } from '@client/core/sounds/sound-type';

import { Call } from '../port/call-port';
import { CallCues } from '../sound/call-cues';
import { isAlone } from './call-company';
import { CallStore } from './call-store';

const PATIENCE_MS = 180_000;
const WARNING_SECONDS = 180;

/** Asks people who have been alone in a call for a while whether they are still there. */
@Service()
export class AloneWatch {
  private readonly state = inject(CallStore).state;
  private readonly cues = inject(CallCues);
  private readonly answers = new Subject<void>();

  readonly showAloneWarning = computed(() => this.state.aloneSeconds() !== undefined);
  readonly aloneWarningSecondsRemaining = computed(() => this.state.aloneSeconds() ?? 0);

  /** Begins the wait anew. */
  readonly stayInCall = (): void => this.answers.next();

  /** Emits when the person hasn't answered in time. */
  watch(call: Call): Observable<unknown> {
    // Being alone for 180 s starts the countdown and another 180 s bring it to 0, so an unanswered
    // watch emits after about six minutes.
    return isAlone(call).pipe(
      switchMap((alone) =>
        alone
          ? this.answers.pipe(
              startWith(undefined),
              map(() => true),
            )
          : of(false),
      ),
      tap(() => patchState(this.state, { aloneSeconds: undefined })),
      switchMap((alone) => (alone ? timer(PATIENCE_MS).pipe(switchMap(() => this.countDown())) : of())),
      filter((seconds) => seconds === 0),
    );
  }

  private countDown(): Observable<number> {
    this.cues.play(SoundType.AloneInCall);
    // Emits 180 at once, then 179 and so on. The inclusive `takeWhile` lets the 0 through, for
    // which `watch` waits, and then ends the timer.
    return timer(0, 1000).pipe(
      map((passed) => WARNING_SECONDS - passed),
      takeWhile((seconds) => seconds > 0, true),
      tap((aloneSeconds) => patchState(this.state, { aloneSeconds })),
    );
  }
}
