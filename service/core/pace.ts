/** Tells who does something more often than anybody would by hand. */
export class Pace {
  private readonly times = new Map<string, readonly number[]>();

  constructor(
    private readonly most: number,
    private readonly withinMs: number,
  ) {}

  /** Counts one more, unless that is too many. */
  allows(who: string): boolean {
    const now = Date.now();
    const recent = (this.times.get(who) ?? []).filter((time) => time > now - this.withinMs);
    const isAllowed = recent.length < this.most;
    this.times.set(who, isAllowed ? [...recent, now] : recent);
    return isAllowed;
  }
}
