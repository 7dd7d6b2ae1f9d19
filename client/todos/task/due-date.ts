import { DateUtils, TimeOfDay } from '@client/core/dates/date-utils';
import { TodoTask } from '@common/protocol/todo-records';

export type DueDate = Pick<TodoTask, 'dueDateTime' | 'dueDateIncludesTime'>;

/** The due date as tasks keep it. A day without a time ends with its last moment. */
export function dueDateOf(date: Date | null, time: TimeOfDay | null): DueDate {
  if (!date) {
    return { dueDateTime: undefined, dueDateIncludesTime: false };
  }
  const due = time ? DateUtils.combineDateAndTime(date, time) : new Date(date);
  if (!time) {
    due.setHours(23, 59, 59, 999);
  }
  return { dueDateTime: due.toISOString(), dueDateIncludesTime: time !== null };
}

export const isSameDueDate = (a: DueDate, b: DueDate) =>
  a.dueDateTime === b.dueDateTime && Boolean(a.dueDateIncludesTime) === Boolean(b.dueDateIncludesTime);
