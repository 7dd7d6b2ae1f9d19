import { ShortLived } from './short-lived';

/** Limits how often each person may do something. */
export class Pace {
  private readonly times: ShortLived<readonly number[]>;

  constructor(
    private readonly most: number,
    private readonly withinMs: number,
  ) {
    this.times = new ShortLived(withinMs / 60_000);
  }

  /** Counts one more action and returns true, or returns false if there were too many lately. */
  allows(who: string): boolean {
    const now = Date.now();
    const recent = (this.times.get(who) ?? []).filter((time) => time > now - this.withinMs);
    const isAllowed = recent.length < this.most;
    if (isAllowed) {
      this.times.set(who, [...recent, now]);
    }
    return isAllowed;
  }
}
