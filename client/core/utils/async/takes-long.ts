import { Signal, effect, signal } from '@angular/core';

/** Shorter waits show no loader, since it would only flicker. */
const PATIENCE_MS = 400;

/** Whether something has been waiting long enough to show it. Create it in a field: it uses `inject`. */
export function takesLong(isWaiting: Signal<boolean>): Signal<boolean> {
  const isLong = signal(false);
  effect((onCleanup) => {
    isLong.set(false);
    if (isWaiting()) {
      const timer = setTimeout(() => isLong.set(true), PATIENCE_MS);
      onCleanup(() => clearTimeout(timer));
    }
  });
  return isLong.asReadonly();
}
