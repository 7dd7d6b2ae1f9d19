import { firstValueFrom, fromEvent, race, timer } from 'rxjs';

import type { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';

type History = Pick<ElectronServiceBus, 'getHistory' | 'goToHistoryIndex'>;

/** The time after which a page that doesn't arrive is given up. */
const ARRIVAL_MS = 2000;

/**
 * Goes back and forward in the history. Quick steps run one after the other: each begins where the one before has
 * arrived.
 */
export class HistorySteps {
  private last: Promise<void> = Promise.resolve();

  constructor(private readonly history: History) {}

  /** Takes a step. `goal` is called only when all earlier steps are done. */
  step(goal: () => number | undefined): Promise<void> {
    const taken = this.last.then(() => this.take(goal));
    this.last = taken.catch(() => undefined);
    return taken;
  }

  private async take(goal: () => number | undefined): Promise<void> {
    await this.history.getHistory();
    const index = goal();
    if (index !== undefined) {
      const arrival = firstValueFrom(race(fromEvent(window, 'popstate'), timer(ARRIVAL_MS)));
      await this.history.goToHistoryIndex(index);
      await arrival;
    }
  }
}
