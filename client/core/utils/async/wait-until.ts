import { Injector, effect, inject, untracked } from '@angular/core';

/** Waits until `condition`, which reads signals, is true. Resolves to whether that happened in time. */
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
    // Effects run within a frame. The timeout lets that frame be painted first, so that it doesn't show a
    // half-built page.
    const watcher = effect(() => void (condition() && setTimeout(() => settle(true))), {
      injector,
      manualCleanup: true,
    });
  });
}
