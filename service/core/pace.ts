/** Limits how often each person may do something. */
export class Pace {
  private readonly times = new Map<string, readonly number[]>();

  constructor(
    private readonly most: number,
    private readonly withinMs: number,
  ) {}

  /** Counts one more action and returns true, or returns false if there were too many lately. */
  allows(who: string): boolean {
    const now = Date.now();
    const recent = (this.times.get(who) ?? []).filter((time) => time > now - this.withinMs);
    const isAllowed = recent.length < this.most;
    this.times.set(who, isAllowed ? [...recent, now] : recent);
    return isAllowed;
  }
}
