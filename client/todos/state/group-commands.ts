import { temporaryId } from '@client/core/facade/command-queue';
import { createOnce } from '@client/core/facade/create-once';
import { Todo, TodoGroup, TodoGroupChange, TodoStatus } from '@common/protocol/todo-records';
import { orderBetween } from '@common/todos/display-order';

import { CommandRunner } from './command-runner';
import { TodoFades } from './todo-fades';
import { GROUPS } from './todo-reader';
import { TodoStore } from './todo-store';
import {
  EMPTY_LIST,
  TodosState,
  changedGroup,
  inOrder,
  inOrderOf,
  listOf,
  putBack,
  withGroupId,
  withGroups,
  withList,
  withTodo,
  withoutGroup,
} from './todos-state';

const UNSET = { color: 0, isPendingCollapsed: false, isCompletedCollapsed: false };
const STATUSES = Object.values(TodoStatus);

/** What people do with the groups of their to-dos. */
export class GroupCommands {
  constructor(
    private readonly store: TodoStore,
    private readonly runner: CommandRunner,
    private readonly fades: TodoFades,
  ) {}

  /** Puts a new group before all others. Gives its id, or `null` if it wasn't created. */
  readonly createGroup = async (text: string): Promise<string | null> => {
    const { state, api, queue, update } = this.store;
    const orders = state.groups().map(({ displayOrder }) => displayOrder);
    const group: TodoGroup = {
      id: temporaryId(),
      text,
      displayOrder: orders.length ? orderBetween(undefined, Math.min(...orders)) : 0,
      createdDateTime: new Date().toISOString(),
      createdByUserId: '',
      isDefault: false,
      isCompleted: false,
    };
    const newId = await this.runner.run({
      on: [group.id, GROUPS],
      apply: (now) =>
        STATUSES.reduce(
          (lists, status) => withList(lists, status, group.id, EMPTY_LIST),
          withGroups({ ...now, creatingGroup: false }, [...now.groups, group]),
        ),
      undo: (now) => withoutGroup(now, queue.currentId(group.id)),
      send: async (asSender) => {
        const id = await createOnce(asSender, {
          post: () => api.createTodoGroup({ text }),
          known: state.groups(),
          readAll: () => api.getTodoGroups(),
          isMeant: (one) => one.text === text,
        });
        queue.created(group.id, id);
        update((now) => withGroupId(now, group.id, id));
        return id;
      },
      failure: 'Failed to create group',
    });
    return newId ?? null;
  };

  readonly renameGroup = (groupId: string, text: string): Promise<void> =>
    this.change(groupId, { text }, 'Failed to rename group');

  readonly setGroupColor = (groupId: string, color: number): Promise<void> =>
    this.change(groupId, { color }, 'Failed to set group color');

  readonly setGroupCollapsed = (groupId: string, status: TodoStatus, isCollapsed: boolean): Promise<void> =>
    this.change(groupId, { [`is${status}Collapsed`]: isCollapsed }, 'Failed to update group');

  /** Takes the open groups in their new order. The completed ones follow them. */
  readonly reorderGroups = async (pendingIds: readonly string[]): Promise<void> => {
    const { state, api, queue } = this.store;
    const before = state.groups();
    const isOpen = ({ id, isCompleted }: TodoGroup) => !isCompleted || pendingIds.includes(id);
    const completed = before.filter((group) => !isOpen(group));
    const ids = [...this.store.present(pendingIds, before.filter(isOpen)), ...completed.map(({ id }) => id)];
    await this.runner.run({
      on: [GROUPS],
      apply: (now) => withGroups(now, inOrder(now.groups, ids)),
      undo: (now) => withGroups(now, inOrderOf(now.groups, before)),
      send: () => api.reorderGroups(ids.map(queue.realId)),
      failure: 'Failed to reorder groups',
    });
  };

  /** With `cascade` its to-dos go too, otherwise they move to the front of the default group. */
  readonly deleteGroup = async (groupId: string, cascade: boolean): Promise<void> => {
    const { state, api, queue } = this.store;
    const { group, todos } = this.find(groupId) ?? {};
    if (!group || !todos || group.isDefault) {
      return;
    }
    const home = state.groups().find(({ isDefault }) => isDefault);
    todos.forEach(({ id }) => this.fades.stop(id, group.id));
    await this.runner.run({
      on: [group.id, GROUPS, ...todos.map(({ id }) => id)],
      apply: (now) => {
        const left = withoutGroup(now, group.id);
        return home && !cascade
          ? todos.reduceRight((moved, todo) => atFront(moved, todo, home.id), left)
          : left;
      },
      undo: (now) => this.withBack(now, [group], todos),
      send: () => api.deleteTodoGroup(queue.realId(group.id), cascade),
      failure: 'Failed to delete group',
    });
  };

  /** Completes a group with all its to-dos. */
  readonly markGroupComplete = async (groupId: string): Promise<void> => {
    const { api, queue } = this.store;
    const { group, todos } = this.find(groupId) ?? {};
    if (!group || !todos || group.isDefault || group.isCompleted) {
      return;
    }
    const changes = { isCompleted: true, completedDateTime: new Date().toISOString() };
    const open = todos.filter(({ isComplete }) => !isComplete);
    await this.runner.run({
      on: [group.id, GROUPS, ...open.map(({ id }) => id)],
      apply: (now) =>
        open
          .map((todo) => completed(todo, changes.completedDateTime))
          .reduce(
            withTodo,
            changedGroup(now, group.id, (held) => ({ ...held, ...changes })),
          ),
      undo: (now) =>
        this.store.givenBack(
          changedGroup(now, queue.currentId(group.id), (held) => putBack(held, changes, group)),
          open,
        ),
      send: () => api.completeTodoGroup(queue.realId(group.id)),
      failure: 'Failed to complete group',
    });
  };

  /** Deletes the completed groups as well. */
  readonly deleteAllCompletedTodos = async (): Promise<void> => {
    const before = this.store.state();
    const groups = before.groups.filter(({ isCompleted }) => isCompleted);
    const todos = [...before.lists.Completed.values()].flatMap((list) => list.todos);
    if (!before.lists.Completed.size && !groups.length) {
      return;
    }
    await this.runner.run({
      on: [GROUPS, ...todos.map(({ id }) => id)],
      apply: (now) => {
        const left = groups.reduce((state, { id }) => withoutGroup(state, id), now);
        const emptied = new Map([...left.lists.Completed.keys()].map((id) => [id, EMPTY_LIST]));
        return { ...left, lists: { ...left.lists, Completed: emptied } };
      },
      undo: (now) => this.withBack(now, groups, todos),
      send: () => this.store.api.deleteAllCompletedTodos(),
      failure: 'Failed to delete completed to dos',
    });
  };

  private async change(groupId: string, changes: TodoGroupChange, failure: string): Promise<void> {
    const { queue, api } = this.store;
    const id = queue.currentId(groupId);
    // One that was deleted meanwhile is changed as well: the service refuses that, and the person learns of it.
    const held: Partial<TodoGroup> = { ...UNSET, ...this.find(id)?.group };
    const fields = Object.keys(changes) as (keyof TodoGroupChange)[];
    if (fields.some((field) => held[field] !== changes[field])) {
      await this.runner.run({
        on: [id, GROUPS],
        apply: (now) => changedGroup(now, id, (group) => ({ ...group, ...changes })),
        undo: (now) => changedGroup(now, queue.currentId(id), (group) => putBack(group, changes, held)),
        send: () => api.updateTodoGroup(queue.realId(id), changes),
        failure,
      });
    }
  }

  private withBack(state: TodosState, groups: readonly TodoGroup[], todos: readonly Todo[]): TodosState {
    return this.store.givenBack(withGroups(state, [...state.groups, ...this.store.known(groups)]), todos);
  }

  private find(groupId: string) {
    const state = this.store.state();
    const group = state.groups.find(({ id }) => id === this.store.queue.currentId(groupId));
    return group && { group, todos: STATUSES.flatMap((status) => listOf(state, status, group.id).todos) };
  }
}

function atFront(state: TodosState, todo: Todo, parentGroupId: string): TodosState {
  const status = todo.isComplete ? TodoStatus.Completed : TodoStatus.Pending;
  const [first] = listOf(state, status, parentGroupId).todos;
  return withTodo(state, {
    ...todo,
    parentGroupId,
    displayOrder: orderBetween(undefined, first?.displayOrder),
  });
}

const completed = (todo: Todo, completedDateTime: string): Todo => ({
  ...todo,
  isComplete: true,
  tasks: todo.tasks.map((task) => ({
    ...task,
    completedDateTime: task.completedDateTime ?? completedDateTime,
  })),
});
