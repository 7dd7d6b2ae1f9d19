import { DestroyRef, Signal, inject, signal } from '@angular/core';

const MINUTE_MS = 60_000;

/** The current time, updated every minute until the caller's component is destroyed. */
export function minuteClock(): Signal<Date> {
  const now = signal(new Date());
  let timer: ReturnType<typeof setTimeout>;
  const wait = () => {
    timer = setTimeout(
      () => {
        now.set(new Date());
        wait();
      },
      MINUTE_MS - (Date.now() % MINUTE_MS),
    );
  };
  wait();
  inject(DestroyRef).onDestroy(() => clearTimeout(timer));
  return now.asReadonly();
}

/** The time in a zone, as in "9:05 PM"; nothing if the browser doesn't know the zone. */
export function localTime(now: Date, timeZone: string): string | undefined {
  try {
    const time = now.toLocaleTimeString('en-US', { timeZone, hour: 'numeric', minute: '2-digit' });
    return time.replace(/\s/, ' ');
  } catch {
    return undefined;
  }
}
