import { Alarm } from '../core/alarm';
import { ServiceContext } from '../core/context';
import { ownWork } from '../core/work';
import { clearStatus } from './statuses';

interface EndingStatus {
  readonly id: string;
  readonly userId: string;
  readonly orgId: string;
  readonly clearAfter: string;
}

/** Ends statuses at their time, and those that have expired while the service was off when it starts. */
export class StatusClock extends Alarm {
  constructor(context: ServiceContext) {
    const nextToEnd = () =>
      context.db.get<EndingStatus>(
        `SELECT user_statuses.id, user_id AS userId, org_id AS orgId, clear_after AS clearAfter
         FROM user_statuses JOIN users ON users.id = user_id
         WHERE ended_at IS NULL AND clear_after IS NOT NULL ORDER BY clear_after LIMIT 1`,
      );
    super(
      () => nextToEnd()?.clearAfter,
      () => {
        const ended = nextToEnd();
        if (ended) {
          context.db.transaction(() => clearStatus(ownWork(context), ended, ended.id));
        }
      },
    );
  }
}
