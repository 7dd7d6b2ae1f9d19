import { isTemporary } from '@client/core/facade/command-queue';
import { Todo, TodoStatus } from '@common/protocol/todo-records';

import { TodoList, TodosState, listOf, withList, withTodo } from './todos-state';

/** One or more pages of a list. */
export interface ListAnswer {
  readonly todos: readonly Todo[];
  readonly isWhole: boolean;
  /** Whether the pages start with the first to-do, so that they replace what is held. */
  readonly isFromStart: boolean;
  /** The to-dos that were held when the pages were asked for. */
  readonly before: readonly Todo[];
}

/**
 * The to-dos of the service's list that lie before the next page. Finished ones have left that list already
 * while they still fade here.
 */
export function idsRead({ todos, readTo }: TodoList, status: TodoStatus): readonly string[] | undefined {
  const isRead = ({ id, displayOrder, isComplete }: Todo) =>
    displayOrder <= (readTo ?? -Infinity) &&
    !isTemporary(id) &&
    isComplete === (status === TodoStatus.Completed);
  return readTo === undefined ? undefined : todos.filter(isRead).map(({ id }) => id);
}

/**
 * Writes pages into a list. What has changed here since they were asked for, or is changing now, is newer
 * and stays.
 */
export function withAnswer(
  state: TodosState,
  status: TodoStatus,
  groupId: string,
  { todos, isWhole, isFromStart, before }: ListAnswer,
  isBusy: (id: string) => boolean,
): TodosState {
  const list = listOf(state, status, groupId);
  const old = new Set(before);
  const isChanging = (id: string) => isBusy(id) || isTemporary(id) || state.fadingTodoIds.has(id);
  const newer = new Set(list.todos.filter((todo) => !old.has(todo)).map(({ id }) => id));
  const answered = new Set(todos.map(({ id }) => id));
  const stays = ({ id }: Todo) => !isFromStart || isChanging(id) || newer.has(id) || answered.has(id);
  const kept = withList(state, status, groupId, {
    todos: list.todos.every(stays) ? list.todos : list.todos.filter(stays),
    readTo: todos.at(-1)?.displayOrder ?? (isFromStart ? undefined : list.readTo),
    isWhole,
  });
  return todos.filter(({ id }) => !isChanging(id) && !newer.has(id)).reduce(withTodo, kept);
}
