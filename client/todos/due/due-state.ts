import { TodoTask } from '@common/protocol/todo-records';
import { DUE_SOON_MS } from '@common/todos/due-soon';

export type TodoDueState = 'PastDue' | 'DueSoon';

/** How urgent an open task is; nothing for one that has time. */
export function getTodoDueState(
  { dueDateTime, completedDateTime }: Pick<TodoTask, 'dueDateTime' | 'completedDateTime'>,
  now: Date,
): TodoDueState | undefined {
  if (!dueDateTime || completedDateTime) {
    return undefined;
  }
  const left = new Date(dueDateTime).getTime() - now.getTime();
  return left < 0 ? 'PastDue' : left <= DUE_SOON_MS ? 'DueSoon' : undefined;
}
