import { StillBelongs } from './generation';

/** A load that all who ask for it while it runs share. */
export class SharedLoad<Result = void> {
  private running: Promise<Result> | undefined;
  private next: Promise<unknown> | undefined;
  private newest: { successor?: Promise<Result> } | undefined;

  /** `load` can ask whether its answer is still wanted. */
  constructor(private readonly load: (isNewest: StillBelongs) => Promise<Result>) {}

  get isRunning(): boolean {
    return this.running !== undefined;
  }

  start(): Promise<Result> {
    return this.running ?? this.startAnew();
  }

  /** Takes the place of the one under way. Whoever waits for that waits for this one. */
  startAnew(): Promise<Result> {
    const former = this.newest;
    const current: typeof former = {};
    this.newest = current;
    const isNewest = () => this.newest === current;
    const running = this.load(isNewest)
      .then(
        (result) => current.successor ?? result,
        (error: unknown) => {
          if (current.successor) {
            return current.successor;
          }
          throw error;
        },
      )
      .finally(() => {
        if (isNewest()) {
          this.running = undefined;
        }
      });
    if (former) {
      former.successor = running;
    }
    return (this.running = running);
  }

  /** One that begins from now on, but not beside another: what is under way may have read what has changed since. */
  again(): Promise<unknown> {
    if (!this.running) {
      return this.start();
    }
    if (!this.next) {
      const next = this.running
        .catch(() => undefined)
        .then(() => {
          if (this.next !== next) {
            return undefined;
          }
          this.next = undefined;
          return this.start();
        });
      this.next = next;
    }
    return this.next;
  }

  /** Who asks from now on waits for no former load, and the answer to that is no longer wanted. */
  forget(): void {
    this.newest = undefined;
    this.running = undefined;
    this.next = undefined;
  }
}
