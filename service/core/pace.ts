import { ShortLived } from './short-lived';

interface Action {
  readonly time: number;
  readonly id: string;
}

/** Limits how often each person may do something. */
export class Pace {
  private readonly actions: ShortLived<readonly Action[]>;

  constructor(
    private readonly most: number,
    private readonly withinMs: number,
    /** Whether an action counts, by what is known of it now. */
    private readonly counts: (id: string) => boolean = () => true,
  ) {
    this.actions = new ShortLived(withinMs / 60_000);
  }

  /** Notes one more action and returns true, or returns false if there were too many lately. */
  allows(who: string, id = ''): boolean {
    const now = Date.now();
    const recent = (this.actions.get(who) ?? []).filter(({ time }) => time > now - this.withinMs);
    const isAllowed = recent.filter((action) => this.counts(action.id)).length < this.most;
    if (isAllowed) {
      this.actions.set(who, [...recent, { time: now, id }]);
    }
    return isAllowed;
  }
}
