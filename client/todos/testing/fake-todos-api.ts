import { HttpErrorResponse } from '@angular/common/http';

import { NewTodo, NewTodoTask, Todo, TodoGroup, TodoStatus, TodoTask } from '@common/protocol/todo-records';

import { TodoPage } from '../api/todos-api';

const DAY = '2027-01-04T09:00:00.000Z';

export const groupOf = (id: string, fields: Partial<TodoGroup> = {}): TodoGroup => ({
  id,
  text: `Group ${id}`,
  displayOrder: 0,
  createdDateTime: DAY,
  createdByUserId: 'ann',
  isDefault: false,
  isCompleted: false,
  ...fields,
});

/** A to-do with one task for each text. */
export const todoOf = (id: string, displayOrder: number, ...texts: readonly string[]): Todo => ({
  id,
  parentGroupId: 'home',
  type: 'Plain',
  orgId: 'org-1',
  isComplete: false,
  displayOrder,
  tasks: texts.map((text, index) => taskOf(`${id}-${index}`, id, { text, displayOrder: index })),
});

const taskOf = (id: string, todoId: string, fields: Pick<TodoTask, 'text' | 'displayOrder'>): TodoTask => ({
  id,
  todoId,
  createdDateTime: DAY,
  ...fields,
});

/** A service with one person's to-dos, at the end of a line that tests can slow down or cut. */
export class FakeTodosApi {
  groups: readonly TodoGroup[] = [groupOf('home', { isDefault: true })];
  todos: readonly Todo[] = [];
  /** All requests that have reached the service. */
  readonly received: string[] = [];
  isDown = false;
  private readonly onTheWay: (() => void)[] = [];
  private isSlow = false;
  private created = 0;

  /** From now on requests don't arrive. */
  hold(): void {
    this.isSlow = true;
  }

  /** Lets everything arrive that is on its way. */
  release(): void {
    this.isSlow = false;
    this.onTheWay.splice(0).forEach((arrive) => arrive());
  }

  getTodoGroups = () => this.request('groups', () => this.groups);

  createTodoGroup = ({ text }: Pick<TodoGroup, 'text'>) =>
    this.request('create group', () => {
      const id = `group-${++this.created}`;
      this.groups = [groupOf(id, { text, displayOrder: -this.created }), ...this.groups];
      return id;
    });

  getGroupTodos = (groupId: string, top = 25, skip = 0, status: TodoStatus = 'Pending'): Promise<TodoPage> =>
    this.request(`${status} from ${skip}`, () => {
      const all = this.todos
        .filter((one) => one.parentGroupId === groupId && one.isComplete === (status === 'Completed'))
        .toSorted((a, b) => a.displayOrder - b.displayOrder);
      return { todos: all.slice(skip, skip + top), total: all.length };
    });

  getTodo = (groupId: string, id: string) =>
    this.request(`read ${id}`, () => {
      const todo = this.todo(id);
      if (todo.parentGroupId !== groupId) {
        throw new HttpErrorResponse({ status: 404 });
      }
      return todo;
    });

  createTodo = (groupId: string, { tasks, position: _position, ...source }: NewTodo) =>
    this.request('create to-do', () => {
      const id = `todo-${++this.created}`;
      const todo = todoOf(id, -this.created, ...tasks.map(({ text }) => text));
      this.todos = [...this.todos, { ...todo, ...source, parentGroupId: groupId }];
      return id;
    });

  deleteTodo = (_groupId: string, id: string) =>
    this.request(`delete ${id}`, () => {
      this.todos = this.todos.filter((todo) => todo.id !== id);
    });

  createTask = (_groupId: string, todoId: string, { text, displayOrder = 0 }: NewTodoTask) =>
    this.request(`create ${text}`, () => {
      const id = `task-${++this.created}`;
      this.change(todoId, (tasks) => [...tasks, taskOf(id, todoId, { text, displayOrder })]);
      return id;
    });

  updateTask = (_groupId: string, todoId: string, taskId: string, change: Partial<TodoTask>) =>
    this.request(`update ${taskId}`, () => this.changeTask(todoId, taskId, change));

  completeTask = (_groupId: string, todoId: string, taskId: string) =>
    this.request(`complete ${taskId}`, () => this.changeTask(todoId, taskId, { completedDateTime: DAY }));

  uncompleteTask = (_groupId: string, todoId: string, taskId: string) =>
    this.request(`reopen ${taskId}`, () => this.changeTask(todoId, taskId, { completedDateTime: undefined }));

  reorderTasks = (_groupId: string, _todoId: string, taskIds: readonly string[]) =>
    this.request(`order ${taskIds.join(' ')}`, () => undefined);

  /** Changes a task as another window of the person would. */
  changeTask(todoId: string, taskId: string, change: Partial<TodoTask>): void {
    this.change(todoId, (tasks) => tasks.map((task) => (task.id === taskId ? { ...task, ...change } : task)));
  }

  private change(todoId: string, change: (tasks: readonly TodoTask[]) => readonly TodoTask[]): void {
    const todo = this.todo(todoId);
    const tasks = change(todo.tasks);
    const isComplete = tasks.every(({ completedDateTime }) => completedDateTime);
    this.todos = this.todos.map((one) => (one === todo ? { ...todo, tasks, isComplete } : one));
  }

  private todo(id: string): Todo {
    const todo = this.todos.find((one) => one.id === id);
    if (!todo) {
      throw new HttpErrorResponse({ status: 404 });
    }
    return todo;
  }

  private async request<T>(name: string, work: () => T): Promise<T> {
    if (this.isSlow) {
      await new Promise<void>((resolve) => this.onTheWay.push(resolve));
    }
    if (this.isDown) {
      throw new HttpErrorResponse({ status: 400 });
    }
    this.received.push(name);
    return work();
  }
}
