import { Service, signal } from '@angular/core';

/** After this time a page counts as drawn, even if it never says so. */
const MAX_WAIT_MS = 10_000;
/** After this time work starts even if the page is never idle, as in the background. */
const MAX_BUSY_MS = 500;

/** Delays work that the first screen doesn't need until that screen is drawn. */
@Service()
export class FirstScreen {
  private whenDrawn: (() => void) | undefined;
  private moment: Promise<void> = Promise.resolve();
  private readonly loading = signal(false);
  /** True until the first screen is drawn and the page idle. */
  readonly isLoading = this.loading.asReadonly();

  /** Called when the page begins to load. */
  begin(): void {
    const { promise, resolve } = Promise.withResolvers<void>();
    const limit = setTimeout(resolve, MAX_WAIT_MS);
    this.whenDrawn = () => {
      clearTimeout(limit);
      resolve();
    };
    this.loading.set(true);
    this.moment = promise.then(nextIdleMoment).then(() => this.loading.set(false));
  }

  /** Called when the first screen shows its contents. */
  drawn(): void {
    this.whenDrawn?.();
  }

  /** Resolves in the first idle moment after the first screen is drawn; later calls resolve at once. */
  idle(): Promise<void> {
    return this.moment;
  }
}

const nextIdleMoment = () =>
  new Promise<void>((resolve) => {
    // Safari doesn't have `requestIdleCallback`.
    if ('requestIdleCallback' in window) {
      requestIdleCallback(() => resolve(), { timeout: MAX_BUSY_MS });
    } else {
      setTimeout(resolve);
    }
  });
