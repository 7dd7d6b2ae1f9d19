import { isTransientFailure } from '../http/http-errors';

const PAUSES_MS = [1000, 2000, 4000, 8000, 15_000, 30_000, 60_000];

/** Pause before the next try, by the number of failures in a row. */
export const retryPause = (failures: number): number =>
  PAUSES_MS[Math.min(failures, PAUSES_MS.length) - 1] ?? 0;

/**
 * Repeats requests that a service in trouble has refused, at growing intervals: read marks and the newest messages of a
 * chat. Everything else is read through a `Loader`, which repeats its requests itself.
 */
export class Retries {
  /** Failed work by an id, for stores that load several things. */
  private readonly failed = new Map<string, Failed>();

  /** Whether nothing has failed here since the last success, so that the next failure is worth a toast. */
  isFirst(id = ''): boolean {
    return !this.failed.has(id);
  }

  /** Runs `load` again after a pause, unless the service has refused it for good. */
  after(error: unknown, load: () => Promise<unknown>, id = ''): void {
    const { count = 0 } = this.failed.get(id) ?? {};
    this.end(id);
    if (isTransientFailure(error)) {
      // `load` reports its own failures and comes back here.
      const again = () => void load().catch(() => undefined);
      this.failed.set(id, { count: count + 1, again, timer: setTimeout(again, retryPause(count + 1)) });
    }
  }

  /** Runs everything that waits at once, because the service answers again. */
  hurry(): void {
    for (const { again, timer } of [...this.failed.values()]) {
      clearTimeout(timer);
      again();
    }
  }

  /** Ends the retries, because the work has succeeded or isn't wanted any more. */
  end(id = ''): void {
    clearTimeout(this.failed.get(id)?.timer);
    this.failed.delete(id);
  }

  endAll(): void {
    [...this.failed.keys()].forEach((id) => this.end(id));
  }
}

interface Failed {
  readonly count: number;
  readonly again: () => void;
  readonly timer: ReturnType<typeof setTimeout>;
}
