import { DestroyRef, inject } from '@angular/core';

/** Added to each wait, since timers may fire a little early. */
const SLACK_MS = 50;

/**
 * Turns a clock each time that `untilNext` milliseconds have passed, and whenever the page comes back into view, since a
 * machine that slept has missed timers. Use it where `inject` works.
 */
export function turnClock(untilNext: () => number, turn: (isBackInView: boolean) => void): void {
  let timer: ReturnType<typeof setTimeout>;
  const wait = () => {
    clearTimeout(timer);
    timer = setTimeout(() => go(false), untilNext() + SLACK_MS);
  };
  const go = (isBackInView: boolean) => {
    turn(isBackInView);
    wait();
  };
  const look = () => {
    if (!document.hidden) {
      go(true);
    }
  };
  wait();
  document.addEventListener('visibilitychange', look);
  inject(DestroyRef).onDestroy(() => {
    clearTimeout(timer);
    document.removeEventListener('visibilitychange', look);
  });
}
