import { ShortLived } from './short-lived';

interface Action {
  readonly time: number;
  readonly id: string | undefined;
}

/** Limits how often each person may do something. */
export class Pace {
  private readonly actions: ShortLived<readonly Action[]>;

  constructor(
    private readonly most: number,
    private readonly withinMs: number,
  ) {
    this.actions = new ShortLived(withinMs / 60_000);
  }

  /** Counts one more action and returns true, or returns false if there were too many lately. */
  allows(who: string, id?: string): boolean {
    const now = Date.now();
    const recent = (this.actions.get(who) ?? []).filter(({ time }) => time > now - this.withinMs);
    const isAllowed = recent.length < this.most;
    if (isAllowed) {
      this.actions.set(who, [...recent, { time: now, id }]);
    }
    return isAllowed;
  }

  /** Counts an action no longer, since it has turned out to be welcome. */
  giveBack(who: string, id: string): void {
    const actions = this.actions.get(who);
    if (actions) {
      this.actions.set(
        who,
        actions.filter((action) => action.id !== id),
      );
    }
  }
}
