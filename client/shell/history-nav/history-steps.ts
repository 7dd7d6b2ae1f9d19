import type { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';

type History = Pick<ElectronServiceBus, 'getHistory' | 'goToHistoryIndex'>;

/**
 * Goes back and forward in the history. Quick steps run one after the other, and each starts where the one
 * before leads, even if that page hasn't arrived yet.
 */
export class HistorySteps {
  private last: Promise<void> = Promise.resolve();
  private isOnTheWay = false;

  constructor(private readonly history: History) {}

  /** Takes a step. `goal` is called only when all earlier steps are done. */
  step(goal: () => number | undefined): Promise<void> {
    const taken = this.last.then(() => this.take(goal));
    this.last = taken.catch(() => undefined);
    return taken;
  }

  /** Call it when a page has arrived: from then on the host's history is right again. */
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
