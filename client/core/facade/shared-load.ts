/** A load that all who ask for it while it runs share. The load itself never fails. */
export class SharedLoad {
  private running: Promise<void> | undefined;
  private next: Promise<void> | undefined;

  constructor(private readonly load: () => Promise<void>) {}

  get isRunning(): boolean {
    return this.running !== undefined;
  }

  start(): Promise<void> {
    if (this.running) {
      return this.running;
    }
    const running = this.load().finally(() => {
      if (this.running === running) {
        this.running = undefined;
      }
    });
    return (this.running = running);
  }

  /** A load that begins from now on: one under way may have read what has changed since. */
  again(): Promise<void> {
    if (!this.running || this.next) {
      return this.next ?? this.start();
    }
    const next = this.running.then(async () => {
      if (this.next === next) {
        this.next = undefined;
        await this.start();
      }
    });
    return (this.next = next);
  }

  /** Who asks from now on waits for no former load. */
  forget(): void {
    this.running = undefined;
    this.next = undefined;
  }
}
