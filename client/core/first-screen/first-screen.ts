import { Service } from '@angular/core';

/** Pages that never say that they are drawn hold nothing back for longer. */
const MAX_WAIT_MS = 10_000;
/** A page that is never idle, or lies in the background, gets on with it then. */
const MAX_BUSY_MS = 500;

/** Holds back what the first screen can do without, until people see what they came for. */
@Service()
export class FirstScreen {
  private whenDrawn: (() => void) | undefined;
  private moment: Promise<void> = Promise.resolve();

  /** The page begins to load. */
  begin(): void {
    const { promise, resolve } = Promise.withResolvers<void>();
    const limit = setTimeout(resolve, MAX_WAIT_MS);
    this.whenDrawn = () => {
      clearTimeout(limit);
      resolve();
    };
    this.moment = promise.then(nextIdleMoment);
  }

  /** What people came for stands there. */
  drawn(): void {
    this.whenDrawn?.();
  }

  /** The first idle moment after that. Whoever asks later needn't wait. */
  idle(): Promise<void> {
    return this.moment;
  }
}

const nextIdleMoment = () =>
  new Promise<void>((resolve) => {
    // Safari has no such moments.
    if ('requestIdleCallback' in window) {
      requestIdleCallback(() => resolve(), { timeout: MAX_BUSY_MS });
    } else {
      setTimeout(resolve);
    }
  });
