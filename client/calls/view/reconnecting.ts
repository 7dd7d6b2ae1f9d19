import { Signal } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { distinctUntilChanged, map, of, switchMap, timer } from 'rxjs';

import { Call } from '../port/call-port';

/** Shorter breaks than this aren't shown. */
const BREAK_MS = 1000;

/** Whether the connection of a call has been gone for a while. Call it in a field: it uses `inject`. */
export function followReconnecting(
  call: Signal<{ readonly state: Pick<Call['state'], 'connection$'> } | undefined>,
): Signal<boolean> {
  return toSignal(
    toObservable(call).pipe(
      switchMap((current) => current?.state.connection$ ?? of(undefined)),
      map((connection) => connection === 'reconnecting'),
      distinctUntilChanged(),
      switchMap((isBroken) => (isBroken ? timer(BREAK_MS).pipe(map(() => true)) : of(false))),
    ),
    { initialValue: false },
  );
}
