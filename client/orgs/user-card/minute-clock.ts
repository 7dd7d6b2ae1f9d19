import { DestroyRef, Signal, inject, signal } from '@angular/core';

const MINUTE_MS = 60_000;

/** The time, renewed with each minute of the clock for as long as the caller's component lives. */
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

/** "9:05 PM" in that zone; nothing for a zone that the browser doesn't know. */
export function localTime(now: Date, timeZone: string): string | undefined {
  try {
    const time = now.toLocaleTimeString('en-US', { timeZone, hour: 'numeric', minute: '2-digit' });
    return time.replace(/\s/, ' ');
  } catch {
    return undefined;
  }
}
