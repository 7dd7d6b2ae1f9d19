import { ServiceContext } from '../core/context';
import { ownWork } from '../core/work';
import { clearStatus } from './statuses';

/** Timers can't run longer than about 24 days. A status that ends later is checked again after a day. */
const LONGEST_WAIT_MS = 86_400_000;

interface EndingStatus {
  readonly id: string;
  readonly userId: string;
  readonly orgId: string;
  readonly clearAfter: string;
}

/** Ends statuses at their time, and those that have expired while the service was off when it starts. */
export class StatusClock {
  private timer: NodeJS.Timeout | undefined;

  constructor(private readonly context: ServiceContext) {}

  /** Sets the timer for the next status that ends. Call it after every change of a status. */
  wind(): void {
    clearTimeout(this.timer);
    const next = this.nextToEnd();
    if (next) {
      const wait = Math.max(0, Date.parse(next.clearAfter) - Date.now());
      this.timer = setTimeout(() => this.strike(), Math.min(wait, LONGEST_WAIT_MS)).unref();
    }
  }

  stop(): void {
    clearTimeout(this.timer);
  }

  private strike(): void {
    const now = new Date().toISOString();
    for (let next = this.nextToEnd(); next && next.clearAfter <= now; next = this.nextToEnd()) {
      const ended = next;
      this.context.db.transaction(() => clearStatus(ownWork(this.context), ended, ended.id));
    }
    this.wind();
  }

  private nextToEnd(): EndingStatus | undefined {
    return this.context.db.get<EndingStatus>(
      `SELECT user_statuses.id, user_id AS userId, org_id AS orgId, clear_after AS clearAfter
       FROM user_statuses JOIN users ON users.id = user_id
       WHERE ended_at IS NULL AND clear_after IS NOT NULL ORDER BY clear_after LIMIT 1`,
    );
  }
}
