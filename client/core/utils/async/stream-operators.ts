import {
  MonoTypeOperatorFunction,
  Observable,
  OperatorFunction,
  groupBy,
  map,
  mergeMap,
  pairwise,
  startWith,
  switchMap,
  throttleTime,
  timer,
} from 'rxjs';

/** Passes a value on after a pause in which no other one with its key came. */
export function debounceByKey<T>(
  milliseconds: number,
  keyOf: (value: T) => unknown = (value) => value,
): MonoTypeOperatorFunction<T> {
  return (source) =>
    new Observable((subscriber) => {
      const timers = new Map<unknown, ReturnType<typeof setTimeout>>();
      const subscription = source.subscribe({
        next: (value) => {
          const key = keyOf(value);
          clearTimeout(timers.get(key));
          const passOn = () => {
            timers.delete(key);
            subscriber.next(value);
          };
          timers.set(key, setTimeout(passOn, milliseconds));
        },
        error: (error) => subscriber.error(error),
        complete: () => subscriber.complete(),
      });
      return () => {
        subscription.unsubscribe();
        timers.forEach((timer) => clearTimeout(timer));
      };
    });
}

/** Passes on the first value of each key at once, then its latest one at most every so often. */
export function throttleByKey<T>(
  milliseconds: number,
  keyOf: (value: T) => unknown,
): MonoTypeOperatorFunction<T> {
  return (source) =>
    source.pipe(
      groupBy(keyOf),
      mergeMap((values) =>
        values.pipe(throttleTime(milliseconds, undefined, { leading: true, trailing: true })),
      ),
    );
}

/**
 * Pairs each value of a form with the one before it, as the signal to save: after a pause if one of these
 * fields has changed, else on the next turn.
 */
export function debounceOnKeyChange<T>(
  keys: readonly (keyof T)[],
  initialValue: NoInfer<T>,
  milliseconds = 500,
): OperatorFunction<T, [previous: T, current: T]> {
  return (source) =>
    source.pipe(
      startWith(initialValue),
      pairwise(),
      switchMap((pair) => {
        const [previous, current] = pair;
        const hasChanged = keys.some((key) => previous[key] !== current[key]);
        return timer(hasChanged ? milliseconds : 0).pipe(map(() => pair));
      }),
    );
}
