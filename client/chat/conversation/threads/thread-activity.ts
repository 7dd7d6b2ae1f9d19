import { DateUtils } from '@client/core/dates/date-utils';
import { ChatThreadSummary } from '@common/protocol/chat-records';

const ACTIVE_DAYS = 5;

export const lastActivity = ({ lastMessage, createdDateTime }: ChatThreadSummary): string =>
  lastMessage?.editedDateTime || lastMessage?.createdDateTime || createdDateTime;

/** The latest first; threads that have been silent for days go to a list of their own. */
export function threadsByActivity(threads: readonly ChatThreadSummary[]): {
  active: ChatThreadSummary[];
  older: ChatThreadSummary[];
} {
  const sorted = [...threads].sort((a, b) => (lastActivity(a) < lastActivity(b) ? 1 : -1));
  const limit = DateUtils.getDateXDaysAgo(ACTIVE_DAYS).getTime();
  const isActive = (thread: ChatThreadSummary) => Date.parse(lastActivity(thread)) > limit;
  return { active: sorted.filter(isActive), older: sorted.filter((thread) => !isActive(thread)) };
}
