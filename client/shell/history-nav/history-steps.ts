import type { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';

type History = Pick<ElectronServiceBus, 'getHistory' | 'goToHistoryIndex'>;

/** Quick steps follow each other: each counts from where the one before leads, though the page isn't there yet. */
export class HistorySteps {
  private last: Promise<void> = Promise.resolve();
  private isOnTheWay = false;

  constructor(private readonly history: History) {}

  /** Finds its goal when its turn has come. */
  step(goal: () => number | undefined): Promise<void> {
    const taken = this.last.then(() => this.take(goal));
    this.last = taken.catch(() => undefined);
    return taken;
  }

  /** Once the page has arrived, the host knows best. */
  async arrive(): Promise<void> {
    this.isOnTheWay = false;
    await this.history.getHistory();
  }

  private async take(goal: () => number | undefined): Promise<void> {
    if (!this.isOnTheWay) {
      await this.history.getHistory();
    }
    const index = goal();
    if (index !== undefined) {
      this.isOnTheWay = true;
      void this.history.goToHistoryIndex(index);
    }
  }
}
