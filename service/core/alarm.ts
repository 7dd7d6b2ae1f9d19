import { inBackground } from './background';

/** Timers can't run longer than about 24 days. What is further away is looked at again after a day. */
const LONGEST_WAIT_MS = 86_400_000;
/** After this time an alarm rings again whose work couldn't be stored, on a full disk for instance. */
const NEXT_ATTEMPT_MS = 60_000;

/** Rings for stored times, with one timer for the next of them all. Past times ring when it is first wound. */
export class Alarm {
  private timer: NodeJS.Timeout | undefined;

  /** `ring` must do away with the time that `nextTime` gives. */
  constructor(
    private readonly nextTime: () => string | null | undefined,
    private readonly ring: () => void,
  ) {}

  /** Call this after every change of the times. */
  wind(): void {
    const next = this.nextTime();
    if (next) {
      this.wait(Math.max(0, Date.parse(next) - Date.now()));
    } else {
      this.stop();
    }
  }

  stop(): void {
    clearTimeout(this.timer);
  }

  private wait(time: number): void {
    this.stop();
    this.timer = setTimeout(
      () => void inBackground(() => this.strike()),
      Math.min(time, LONGEST_WAIT_MS),
    ).unref();
  }

  private strike(): void {
    this.wait(NEXT_ATTEMPT_MS);
    const now = new Date().toISOString();
    for (let next = this.nextTime(); next && next <= now; next = this.nextTime()) {
      this.ring();
    }
    this.wind();
  }
}
