import { DateUtils } from '@client/core/dates/date-utils';
import { UserStatus } from '@client/core/records/people-records';

/** When the status ends by itself. */
export function clearAfterText(status: UserStatus | null | undefined): string | undefined {
  return status?.clearAfterDateTime ? DateUtils.getRelativeFutureDate(status.clearAfterDateTime) : undefined;
}
