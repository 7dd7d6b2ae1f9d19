import { Injector, effect, inject, untracked } from '@angular/core';

/** Waits for the signals in `condition` to say yes; answers whether they did in time. */
export function waitUntil(
  condition: () => boolean,
  timeoutMs: number,
  injector = inject(Injector),
): Promise<boolean> {
  if (untracked(condition)) {
    return Promise.resolve(true);
  }
  return new Promise((resolve) => {
    const settle = (answer: boolean) => {
      clearTimeout(timer);
      watcher.destroy();
      resolve(answer);
    };
    const timer = setTimeout(() => settle(untracked(condition)), timeoutMs);
    // Effects run inside a frame. What a page builds then is painted half done at its end, so that waits.
    const watcher = effect(() => void (condition() && setTimeout(() => settle(true))), {
      injector,
      manualCleanup: true,
    });
  });
}
