import { TodoTask } from '@common/protocol/todo-records';
import { orderBetween } from '@common/todos/display-order';

/** The place of a task that is written behind all others up to this display order. */
export function nextDraftDisplayOrder(
  tasks: readonly Pick<TodoTask, 'displayOrder'>[],
  after: number,
): number {
  return orderBetween(after, tasks.find(({ displayOrder }) => displayOrder > after)?.displayOrder);
}
