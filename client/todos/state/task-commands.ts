import { inject } from '@angular/core';

import { temporaryId } from '@client/core/facade/command-queue';
import { createOnce } from '@client/core/facade/create-once';
import { PersonSettingsFacade } from '@client/orgs/person-settings/person-settings.facade';
import {
  NewTodoTask,
  Todo,
  TodoPriority,
  TodoStatus,
  TodoTask,
  TodoTaskChange,
} from '@common/protocol/todo-records';
import { orderBetween } from '@common/todos/display-order';

import { CommandRunner } from './command-runner';
import { TodoCommands } from './todo-commands';
import { TodoFades } from './todo-fades';
import { TodoStore } from './todo-store';
import {
  TodosState,
  changedTodo,
  findTodo,
  inOrder,
  inOrderOf,
  listOf,
  putBack,
  withCurrentIds,
  withoutTodo,
} from './todos-state';

/** What people do with the tasks of their to-dos. Create it in a field: it uses `inject`. */
export class TaskCommands {
  private readonly completesGroups = inject(PersonSettingsFacade).autoCompleteTodoGroups;

  constructor(
    private readonly store: TodoStore,
    private readonly runner: CommandRunner,
    private readonly fades: TodoFades,
    private readonly todos: TodoCommands,
  ) {}

  /** Gives the id of the new task, or `null` if it wasn't created. */
  readonly createTask = async (todoId: string, body: NewTodoTask): Promise<string | null> => {
    const { api, queue, update } = this.store;
    const todo = this.store.find(todoId)?.todo;
    if (!todo) {
      return null;
    }
    const task: TodoTask = {
      displayOrder: orderBetween(todo.tasks.at(-1)?.displayOrder, undefined),
      ...body,
      id: temporaryId(),
      todoId: todo.id,
      createdDateTime: new Date().toISOString(),
    };
    this.fades.stop(todo.id, todo.parentGroupId);
    const id = await this.runner.run({
      on: [todo.id],
      apply: this.inTodo(todo, (now) => ({ ...now, isComplete: false, tasks: [...now.tasks, task] })),
      undo: this.inTodo(todo, (now) => ({ ...now, tasks: now.tasks.filter(({ id }) => id !== task.id) })),
      send: async (asSender) => {
        const path = this.pathOf(todo);
        const newId = await createOnce(asSender, {
          post: () => api.createTask(...path, body),
          known: this.store.find(todo.id)?.todo.tasks ?? [],
          readAll: async () => (await api.getTodo(...path)).tasks,
          isMeant: ({ text }) => text === body.text,
        });
        queue.created(task.id, newId);
        update((now) => withCurrentIds(now, queue.currentId(todo.id), queue.currentId));
        return newId;
      },
      failure: 'Failed to create task',
    });
    return id ?? null;
  };

  /** Tells whether the text is saved. */
  readonly updateTaskText = (todoId: string, taskId: string, text: string): Promise<boolean> =>
    this.change(todoId, taskId, { text }, { text }, 'Failed to update task');

  readonly setTaskPriority = (
    todoId: string,
    taskId: string,
    priority: TodoPriority | null,
  ): Promise<boolean> =>
    this.change(
      todoId,
      taskId,
      { priority: priority ?? undefined },
      priority ? { priority } : { clearPriority: true },
      'Failed to update task priority',
    );

  /** `null` removes the date. Without a time, the date is the last moment of that day. */
  readonly setTaskDueDate = (
    todoId: string,
    taskId: string,
    dueDateTime: string | null,
    includesTime: boolean,
  ): Promise<boolean> => {
    const changes = dueDateTime
      ? { dueDateTime, dueDateIncludesTime: includesTime }
      : { dueDateTime: undefined, dueDateIncludesTime: undefined };
    const patch = dueDateTime ? changes : { clearDueDateTime: true as const };
    return this.change(todoId, taskId, changes, patch, 'Failed to update due date');
  };

  readonly toggleTaskComplete = async (todoId: string, taskId: string): Promise<void> => {
    const { todo, task } = this.find(todoId, taskId) ?? {};
    if (todo && task) {
      await (task.completedDateTime ? this.reopen(todo, task) : this.finish(todo, task));
    }
  };

  readonly reorderTasks = async (todoId: string, order: readonly string[]): Promise<void> => {
    const { api, queue } = this.store;
    const todo = this.store.find(todoId)?.todo;
    if (todo) {
      const taskIds = this.store.present(order, todo.tasks);
      await this.runner.run({
        on: [todo.id],
        apply: this.inTodo(todo, (now) => ({ ...now, tasks: inOrder(now.tasks, taskIds) })),
        undo: this.inTodo(todo, (now) => ({ ...now, tasks: inOrderOf(now.tasks, todo.tasks) })),
        send: () => {
          const [groupId, id] = this.pathOf(todo);
          return api.reorderTasks(groupId, id, taskIds.map(queue.realId));
        },
        failure: 'Failed to reorder tasks',
      });
    }
  };

  /** `order` is that of the target with the moved task. A to-do that loses its last task goes. */
  readonly moveTask = async (
    sourceTodoId: string,
    targetTodoId: string,
    taskId: string,
    order: readonly string[],
  ): Promise<void> => {
    const { api, queue } = this.store;
    const { todo: source, task } = this.find(sourceTodoId, taskId) ?? {};
    const target = this.store.find(targetTodoId)?.todo;
    if (!source || !task || !target) {
      return;
    }
    if (source.id === target.id) {
      await this.reorderTasks(target.id, order);
      return;
    }
    const taskIds = this.store.present(order, [...target.tasks, task]);
    const isOther = ({ id }: TodoTask) => queue.currentId(id) !== queue.currentId(task.id);
    const leave = this.inTodo(source, (now) => ({ ...now, tasks: now.tasks.filter(isOther) }));
    await this.runner.run({
      on: [source.id, target.id],
      apply: (state) => {
        const left = source.tasks.length > 1 ? leave(state) : withoutTodo(state, source.id);
        const moved = { ...task, todoId: target.id };
        return this.inTodo(target, (now) => ({ ...now, tasks: inOrder([...now.tasks, moved], taskIds) }))(
          left,
        );
      },
      undo: (state) => {
        const tasks = (now: Todo) => inOrderOf(now.tasks.filter(isOther), target.tasks);
        const left = this.inTodo(target, (now) => ({ ...now, tasks: tasks(now) }))(state);
        const now = findTodo(left, queue.currentId(source.id))?.todo ?? { ...source, tasks: [] };
        return this.store.givenBack(left, [{ ...now, tasks: [...now.tasks, task] }]);
      },
      send: () => {
        const [groupId, todoId, id] = this.pathOf(target, task);
        const sourceId = queue.realId(source.id);
        return api.moveTask(groupId, todoId, id, {
          sourceTodoId: sourceId,
          taskIds: taskIds.map(queue.realId),
        });
      },
      failure: 'Failed to move task',
    });
  };

  /** Deletes the to-do with its last task. */
  readonly deleteTask = async (todoId: string, taskId: string): Promise<void> => {
    const { todo, task } = this.find(todoId, taskId) ?? {};
    if (!todo || !task) {
      return;
    }
    if (todo.tasks.length === 1) {
      await this.todos.deleteTodo(todo.id);
      return;
    }
    const isOther = ({ id }: TodoTask) => id !== this.store.queue.currentId(task.id);
    await this.runner.run({
      on: [todo.id],
      apply: this.inTodo(todo, (now) => ({ ...now, tasks: now.tasks.filter(isOther) })),
      undo: this.inTodo(todo, (now) => ({
        ...now,
        tasks: [...now.tasks.filter(isOther), ...this.store.known([task])],
      })),
      send: () => this.store.api.deleteTask(...this.pathOf(todo, task)),
      failure: 'Failed to delete task',
    });
  };

  private async change(
    todoId: string,
    taskId: string,
    changes: Partial<TodoTask>,
    patch: TodoTaskChange,
    failure: string,
  ): Promise<boolean> {
    const { todo, task } = this.find(todoId, taskId) ?? {};
    const fields = Object.keys(changes) as (keyof TodoTask)[];
    if (!todo || !task) {
      return false;
    }
    if (fields.every((field) => task[field] === changes[field])) {
      return true;
    }
    const isDone = await this.runner.run({
      on: [todo.id],
      apply: this.inTask(todo, task, (now) => ({ ...now, ...changes })),
      undo: this.inTask(todo, task, (now) => putBack(now, changes, task)),
      send: async () => {
        await this.store.api.updateTask(...this.pathOf(todo, task), patch);
        return true;
      },
      failure,
    });
    return isDone ?? false;
  }

  /** The last open task lets the to-do fade, and perhaps its group. */
  private async finish(todo: Todo, task: TodoTask): Promise<void> {
    const { api, update } = this.store;
    const changes = { completedDateTime: new Date().toISOString() };
    const isLast = todo.tasks.every((one) => one === task || one.completedDateTime);
    if (isLast) {
      this.fades.start(todo.id, this.finishesGroup(todo) ? todo.parentGroupId : undefined);
    }
    const isDone = await this.runner.run({
      on: [todo.id],
      apply: this.inTask(todo, task, (now) => ({ ...now, ...changes })),
      undo: this.inTask(todo, task, (now) => putBack(now, changes, task)),
      send: async () => {
        await api.completeTask(...this.pathOf(todo, task));
        const isComplete = (now: Todo) => now.tasks.every(({ completedDateTime }) => completedDateTime);
        update(this.inTodo(todo, (now) => ({ ...now, isComplete: isComplete(now) })));
        return true;
      },
      failure: 'Failed to complete task',
    });
    if (isLast && !isDone) {
      this.fades.stop(todo.id, todo.parentGroupId);
    }
  }

  private async reopen(todo: Todo, task: TodoTask): Promise<void> {
    const wasFading = this.store.state.fadingTodoIds().has(todo.id);
    const changes = { completedDateTime: undefined };
    this.fades.stop(todo.id, todo.parentGroupId);
    await this.runner.run({
      on: [todo.id],
      apply: (state) =>
        this.inTodo(todo, (now) => ({ ...now, isComplete: false }))(
          this.inTask(todo, task, (now) => ({ ...now, ...changes }))(state),
        ),
      undo: this.inTask(todo, task, (now) => putBack(now, changes, task)),
      send: () => this.store.api.uncompleteTask(...this.pathOf(todo, task)),
      failure: wasFading ? 'Failed to update task' : 'Failed to uncomplete task',
    });
  }

  /** Whether the service will complete the group together with this to-do. */
  private finishesGroup({ id, parentGroupId }: Todo): boolean {
    const state = this.store.state();
    const { todos, isWhole } = listOf(state, TodoStatus.Pending, parentGroupId);
    const group = state.groups.find((one) => one.id === parentGroupId);
    const isDone = (todo: Todo) => todo.id === id || state.fadingTodoIds.has(todo.id);
    return this.completesGroups() && group?.isDefault === false && isWhole && todos.every(isDone);
  }

  private find(todoId: string, taskId: string) {
    const todo = this.store.find(todoId)?.todo;
    const task = todo?.tasks.find(({ id }) => id === this.store.queue.currentId(taskId));
    return todo && task && { todo, task };
  }

  // The functions below look for the current ids each time, because a command may begin before its to-do has a real
  // one.
  private inTodo({ id }: Todo, change: (todo: Todo) => Todo) {
    return (state: TodosState) => changedTodo(state, this.store.queue.currentId(id), change);
  }

  private inTask(todo: Todo, { id }: TodoTask, change: (task: TodoTask) => TodoTask) {
    return this.inTodo(todo, (now) => {
      const current = this.store.queue.currentId(id);
      return { ...now, tasks: now.tasks.map((task) => (task.id === current ? change(task) : task)) };
    });
  }

  private pathOf(todo: Todo): [groupId: string, todoId: string];
  private pathOf(todo: Todo, task: TodoTask): [groupId: string, todoId: string, taskId: string];
  private pathOf({ parentGroupId, id }: Todo, task?: TodoTask): string[] {
    return [parentGroupId, id, ...(task ? [task.id] : [])].map(this.store.queue.realId);
  }
}
