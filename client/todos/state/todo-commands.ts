import { temporaryId } from '@client/core/facade/command-queue';
import { Creation, createOnce } from '@client/core/facade/create-once';
import { NewTodo, Todo, TodoPosition, TodoStatus } from '@common/protocol/todo-records';
import { DISPLAY_ORDER_STEP, orderBetween } from '@common/todos/display-order';

import { CommandRunner } from './command-runner';
import { TodoFades } from './todo-fades';
import { TodoReader } from './todo-reader';
import { TodoStore } from './todo-store';
import { changedTodo, listOf, putBack, withCurrentIds, withTodo, withoutTodo } from './todos-state';

/** What people do with whole to-dos. */
export class TodoCommands {
  constructor(
    private readonly store: TodoStore,
    private readonly runner: CommandRunner,
    private readonly reader: TodoReader,
    private readonly fades: TodoFades,
  ) {}

  /**
   * Shows the to-do at once. Without a group it goes to the default one. Gives its id, or `null` if it wasn't
   * created.
   */
  readonly createTodo = async (body: NewTodo, groupId?: string): Promise<string | null> => {
    const { state, queue } = this.store;
    if (!state.groups().length) {
      await this.reader.loadGroups();
    }
    const group = state
      .groups()
      .find(({ id, isDefault }) => (groupId ? id === queue.currentId(groupId) : isDefault));
    if (!group) {
      return null;
    }
    const { position, tasks, ...source } = body;
    const id = temporaryId();
    const createdDateTime = new Date().toISOString();
    const todo: Todo = {
      ...source,
      id,
      parentGroupId: group.id,
      isComplete: false,
      displayOrder: orderAt(listOf(state(), TodoStatus.Pending, group.id).todos, position),
      tasks: tasks.map(({ text }, index) => ({
        id: temporaryId(),
        todoId: id,
        text,
        displayOrder: (index + 1) * DISPLAY_ORDER_STEP,
        createdDateTime,
      })),
    };
    const newId = await this.runner.run({
      on: [id, group.id, ...neighbourOf(position)],
      apply: (now) => withTodo(now, todo),
      undo: (now) => withoutTodo(now, queue.currentId(id)),
      send: async (asSender) => {
        const realGroupId = queue.realId(group.id);
        const sent = { ...body, position: this.sent(position) };
        const realId = await createOnce(asSender, this.creationOf(sent, realGroupId));
        queue.created(id, realId);
        await this.learn(todo, realGroupId);
        return realId;
      },
      failure: 'Failed to create to do',
    });
    return newId ?? null;
  };

  readonly deleteTodo = async (todoId: string): Promise<void> => {
    const { queue, api } = this.store;
    const todo = this.store.find(todoId)?.todo;
    if (todo) {
      this.fades.stop(todo.id, todo.parentGroupId);
      await this.runner.run({
        on: [todo.id],
        apply: (state) => withoutTodo(state, todo.id),
        undo: (state) => this.store.givenBack(state, [todo]),
        send: () => api.deleteTodo(queue.realId(todo.parentGroupId), queue.realId(todo.id)),
        failure: 'Failed to delete to do',
      });
    }
  };

  readonly reorderTodo = (todoId: string, position: TodoPosition): Promise<void> =>
    this.place(todoId, position, undefined, 'Failed to reorder to do');

  readonly moveTodoToGroup = (todoId: string, position: TodoPosition, groupId: string): Promise<void> =>
    this.place(todoId, position, groupId, 'Failed to move to do');

  private async place(
    todoId: string,
    position: TodoPosition,
    toGroupId: string | undefined,
    failure: string,
  ): Promise<void> {
    const { state, queue, api } = this.store;
    const { todo, status } = this.store.find(todoId) ?? {};
    if (!todo || !status) {
      return;
    }
    const parentGroupId = queue.currentId(toGroupId ?? todo.parentGroupId);
    const others = listOf(state(), status, parentGroupId).todos.filter((other) => other !== todo);
    const changes = { parentGroupId, displayOrder: orderAt(others, position) };
    await this.runner.run({
      on: [todo.id, todo.parentGroupId, parentGroupId, ...neighbourOf(position)],
      apply: (now) => changedTodo(now, todo.id, (held) => ({ ...held, ...changes })),
      undo: (now) => changedTodo(now, queue.currentId(todo.id), (held) => putBack(held, changes, todo)),
      send: () =>
        api.reorderTodo(queue.realId(todo.parentGroupId), queue.realId(todo.id), {
          position: this.sent(position),
          parentGroupId: queue.realId(parentGroupId),
        }),
      failure,
    });
  }

  private creationOf(body: NewTodo, groupId: string): Creation<Todo, string> {
    const { state, api } = this.store;
    const { readTo, isWhole } = listOf(state(), TodoStatus.Pending, groupId);
    const isKnown = readTo !== undefined || isWhole;
    return {
      post: () => api.createTodo(groupId, body),
      known: Object.values(TodoStatus).flatMap((status) => listOf(state(), status, groupId).todos),
      // In a list that isn't known, only the first to-do may be the new one.
      readAll: async () => (await api.getGroupTodos(groupId)).todos.slice(0, isKnown ? undefined : 1),
      isMeant: (todo) => contentOf(todo) === contentOf(body),
    };
  }

  /** Learns the real ids of the tasks that were typed with a new to-do, and its place. */
  private async learn(todo: Todo, groupId: string): Promise<void> {
    const { api, queue, update } = this.store;
    const id = queue.currentId(todo.id);
    const { displayOrder } = todo;
    let place = { displayOrder };
    try {
      const created = await api.getTodo(groupId, id);
      todo.tasks.forEach((task, index) => queue.created(task.id, created.tasks[index]?.id ?? task.id));
      place = created;
    } catch {
      // The to-do is there nevertheless; this reads it once the service answers again.
      void this.reader.refreshTodo(id);
    }
    update((state) =>
      changedTodo(withCurrentIds(state, todo.id, queue.currentId), id, (held) => ({
        ...held,
        displayOrder: held.displayOrder === displayOrder ? place.displayOrder : held.displayOrder,
      })),
    );
  }

  private sent(position: TodoPosition): TodoPosition {
    return 'after' in position ? { after: this.store.queue.realId(position.after) } : position;
  }
}

/** The text by which to-dos are told apart before they have an id. */
const contentOf = ({ channelId, messageId, tasks }: Todo | NewTodo) =>
  JSON.stringify([channelId, messageId, tasks.map(({ text }) => text)]);

const neighbourOf = (position: TodoPosition) => ('after' in position ? [position.after] : []);

function orderAt(todos: readonly Todo[], position: TodoPosition): number {
  const index =
    'after' in position
      ? todos.findIndex(({ id }) => id === position.after) + 1
      : position.anchor === 'First'
        ? 0
        : todos.length;
  return orderBetween(todos[index - 1]?.displayOrder, todos[index]?.displayOrder);
}
