import { TodoTask } from '@client/core/records/todo-records';
import { orderBetween } from '@common/todos/display-order';

/**
 * The place of a task that is written after the one at `index`. Further ones follow the last that was written,
 * whose order is known before the list has it.
 */
export function nextDraftDisplayOrder(
  tasks: readonly Pick<TodoTask, 'displayOrder'>[],
  index: number,
  last: number | undefined,
): number {
  const before = last ?? tasks[index]?.displayOrder;
  const next = tasks[index + 1]?.displayOrder;
  return orderBetween(before, next !== undefined && next > (before ?? -Infinity) ? next : undefined);
}
