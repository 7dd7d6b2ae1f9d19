import { withMarked } from '@client/core/utils/marked-ids';
import { ObjectUtils } from '@client/core/utils/object-utils';
import { sortBy } from '@client/core/utils/sorting';
import { withoutKey } from '@client/core/utils/without-key';
import { Todo, TodoGroup, TodoStatus } from '@common/protocol/todo-records';
import { DISPLAY_ORDER_STEP } from '@common/todos/display-order';

/** The loaded part of one list of a group. */
export interface TodoList {
  readonly todos: readonly Todo[];
  /** The display order at which the last page ended; nothing before the first one. */
  readonly readTo?: number;
  /** Whether the service has no more to-dos for this list. */
  readonly isWhole: boolean;
}

export interface TodosState {
  readonly groups: readonly TodoGroup[];
  /** Both lists of each group, by the group's id. */
  readonly lists: Readonly<Record<TodoStatus, ReadonlyMap<string, TodoList>>>;
  /** To-dos that were just finished, and still show among the open ones. */
  readonly fadingTodoIds: ReadonlySet<string>;
  readonly fadingGroupIds: ReadonlySet<string>;
  /** Whether the row for the name of a new group is open. */
  readonly creatingGroup: boolean;
  /** Where the person writes. */
  readonly written: WrittenTodo | undefined;
}

/** A to-do with the list in which it stood when the person began to write in it. */
export interface WrittenTodo {
  /** Empty for a new one. */
  readonly id: string;
  readonly groupId: string;
  readonly status: TodoStatus;
}

export interface HeldTodo {
  readonly todo: Todo;
  readonly status: TodoStatus;
}

export const NO_TODOS: TodosState = {
  groups: [],
  lists: { Pending: new Map(), Completed: new Map() },
  fadingTodoIds: new Set(),
  fadingGroupIds: new Set(),
  creatingGroup: false,
  written: undefined,
};

const NO_LIST: TodoList = { todos: [], isWhole: false };
export const EMPTY_LIST: TodoList = { todos: [], isWhole: true };

export const listOf = ({ lists }: TodosState, status: TodoStatus, groupId: string): TodoList =>
  lists[status].get(groupId) ?? NO_LIST;

export function withList(state: TodosState, status: TodoStatus, groupId: string, list: TodoList): TodosState {
  return listOf(state, status, groupId) === list
    ? state
    : { ...state, lists: { ...state.lists, [status]: new Map(state.lists[status]).set(groupId, list) } };
}

export function findTodo({ lists }: TodosState, todoId: string): HeldTodo | undefined {
  for (const status of Object.values(TodoStatus)) {
    for (const { todos } of lists[status].values()) {
      const todo = todos.find(({ id }) => id === todoId);
      if (todo) {
        return { todo, status };
      }
    }
  }
  return undefined;
}

/** Puts a to-do where it belongs, whether it was held before or not. While it fades, it keeps its list. */
export function withTodo(state: TodosState, news: Todo): TodosState {
  const todo = { ...news, tasks: sortBy(news.tasks, 'displayOrder', false) };
  const status = statusOf(state, todo);
  const held = findTodo(state, todo.id);
  if (held?.status === status && ObjectUtils.deepEqual(held.todo, todo)) {
    return state;
  }
  const others = withoutTodo(state, todo.id);
  const list = listOf(others, status, todo.parentGroupId);
  const next = list.todos.findIndex(({ displayOrder }) => displayOrder > todo.displayOrder);
  const todos = list.todos.toSpliced(next < 0 ? list.todos.length : next, 0, todo);
  return withList(others, status, todo.parentGroupId, { ...list, todos });
}

export function withoutTodo(state: TodosState, todoId: string): TodosState {
  const held = findTodo(state, todoId);
  if (!held) {
    return state;
  }
  const list = listOf(state, held.status, held.todo.parentGroupId);
  return withList(state, held.status, held.todo.parentGroupId, {
    ...list,
    todos: list.todos.filter((todo) => todo !== held.todo),
  });
}

/** Changes a to-do, if it is still held. */
export function changedTodo(state: TodosState, todoId: string, change: (todo: Todo) => Todo): TodosState {
  const held = findTodo(state, todoId);
  return held ? withTodo(state, change(held.todo)) : state;
}

/** Gives a to-do and its tasks the ids that the service has chosen. */
export function withCurrentIds(
  state: TodosState,
  todoId: string,
  currentId: (id: string) => string,
): TodosState {
  const todo = findTodo(state, todoId)?.todo;
  if (!todo) {
    return state;
  }
  const id = currentId(todoId);
  const tasks = todo.tasks.map((task) => ({ ...task, id: currentId(task.id), todoId: id }));
  const fadingTodoIds = new Set([...state.fadingTodoIds].map(currentId));
  return withTodo({ ...withoutTodo(state, todoId), fadingTodoIds }, { ...todo, id, tasks });
}

export function withGroups(state: TodosState, news: readonly TodoGroup[]): TodosState {
  const held = new Map(state.groups.map((group) => [group.id, group]));
  const groups = news
    .map((group) => {
      const before = held.get(group.id);
      return before && ObjectUtils.deepEqual(before, group) ? before : group;
    })
    .toSorted((a, b) => a.displayOrder - b.displayOrder || (a.id < b.id ? -1 : 1));
  const isSame = groups.length === held.size && groups.every((group, at) => group === state.groups[at]);
  return isSame ? state : { ...state, groups };
}

export const changedGroup = (
  state: TodosState,
  groupId: string,
  change: (group: TodoGroup) => TodoGroup,
): TodosState =>
  withGroups(
    state,
    state.groups.map((group) => (group.id === groupId ? change(group) : group)),
  );

/** Gives a group the id that the service has chosen, also in the to-dos that it has got meanwhile. */
export function withGroupId(state: TodosState, before: string, id: string): TodosState {
  if (!state.groups.some((group) => group.id === before)) {
    return state;
  }
  const renamed = (lists: ReadonlyMap<string, TodoList>) => {
    const { todos, ...list } = lists.get(before) ?? NO_LIST;
    const moved = todos.map((todo) => ({ ...todo, parentGroupId: id }));
    return withoutKey(lists, before).set(id, { ...list, todos: moved });
  };
  return {
    ...changedGroup(state, before, (group) => ({ ...group, id })),
    lists: { Pending: renamed(state.lists.Pending), Completed: renamed(state.lists.Completed) },
    fadingGroupIds: new Set([...state.fadingGroupIds].map((one) => (one === before ? id : one))),
  };
}

/** Removes a group with both of its lists. */
export function withoutGroup(state: TodosState, groupId: string): TodosState {
  const without = (lists: ReadonlyMap<string, TodoList>) => withoutKey(lists, groupId);
  return {
    ...state,
    groups: state.groups.filter(({ id }) => id !== groupId),
    lists: { Pending: without(state.lists.Pending), Completed: without(state.lists.Completed) },
    fadingGroupIds: withMarked(state.fadingGroupIds, [groupId], false),
  };
}

/**
 * Numbers records in a new order, as the service does, so that what is added between them lands there. Those
 * that it doesn't name keep their number.
 */
export const inOrder = <T extends { readonly id: string; readonly displayOrder: number }>(
  records: readonly T[],
  ids: readonly string[],
): readonly T[] =>
  records.map((record) =>
    ids.includes(record.id)
      ? { ...record, displayOrder: (ids.indexOf(record.id) + 1) * DISPLAY_ORDER_STEP }
      : record,
  );

/** Puts a failed order back. Records that have come since keep their number. */
export function inOrderOf<T extends { readonly id: string; readonly displayOrder: number }>(
  records: readonly T[],
  before: readonly T[],
): readonly T[] {
  const orders = new Map(before.map(({ id, displayOrder }) => [id, displayOrder]));
  return records.map((record) => ({
    ...record,
    displayOrder: orders.get(record.id) ?? record.displayOrder,
  }));
}

/** Gives the fields that a failed command has set their former values back, unless they have changed since. */
export function putBack<T extends object>(
  now: T,
  changes: NoInfer<Partial<T>>,
  before: NoInfer<Partial<T>>,
): T {
  const fields = (Object.keys(changes) as (keyof T)[]).filter((field) => now[field] === changes[field]);
  return { ...now, ...Object.fromEntries(fields.map((field) => [field, before[field]])) };
}

function statusOf({ fadingTodoIds }: TodosState, { id, isComplete }: Todo): TodoStatus {
  return isComplete && !fadingTodoIds.has(id) ? TodoStatus.Completed : TodoStatus.Pending;
}
