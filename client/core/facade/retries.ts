import { isTransientFailure } from '../http/http-errors';

const PAUSES_MS = [1000, 2000, 4000, 8000, 15_000, 30_000, 60_000];

/** How long to wait after so many failures in a row. */
export const retryPause = (failures: number): number =>
  PAUSES_MS[Math.min(failures, PAUSES_MS.length) - 1] ?? 0;

/**
 * Tries again, ever less often, what a service in trouble refused: read marks, permissions and the newest messages of
 * a chat. Whatever else is read has a `Loader`. Requests without an answer have been repeated before they fail; this
 * is also for answers like "not now".
 */
export class Retries {
  /** By what was to be loaded, where one store loads several things. */
  private readonly failed = new Map<string, Failed>();

  /** Whether the next failure is news to anybody. */
  isFirst(id = ''): boolean {
    return !this.failed.has(id);
  }

  /** `load` runs after a pause. A refusal stays one. */
  after(error: unknown, load: () => Promise<unknown>, id = ''): void {
    const { count = 0 } = this.failed.get(id) ?? {};
    this.end(id);
    if (isTransientFailure(error)) {
      // Whoever loads tells of the next failure, too.
      const again = () => void load().catch(() => undefined);
      this.failed.set(id, { count: count + 1, again, timer: setTimeout(again, retryPause(count + 1)) });
    }
  }

  /** The service is there again: nothing has to wait any longer. */
  hurry(): void {
    for (const { again, timer } of [...this.failed.values()]) {
      clearTimeout(timer);
      again();
    }
  }

  /** It is there, or nobody wants it any more. */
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
