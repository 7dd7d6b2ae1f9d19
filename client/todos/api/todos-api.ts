import { Service } from '@angular/core';

import { FeatureApi } from '@client/core/api/feature-api';
import { path } from '@client/core/api/path';
import { sortBy } from '@client/core/utils/sorting';
import {
  NewTodo,
  NewTodoTask,
  Todo,
  TodoDueCounts,
  TodoGroup,
  TodoGroupChange,
  TodoPosition,
  TodoStatus,
  TodoTask,
  TodoTaskChange,
} from '@common/protocol/todo-records';

const GROUPS = 'v1/todogroups';

export interface TodoPage {
  readonly todos: readonly Todo[];
  /** The number of to-dos in the whole list. */
  readonly total: number;
}

/** The REST client of the person's to-dos. They belong to no org. */
@Service()
export class TodosApi extends FeatureApi {
  getTodoGroups(): Promise<readonly TodoGroup[]> {
    return this.get(GROUPS);
  }

  getTodoGroup(groupId: string): Promise<TodoGroup> {
    return this.get(path`v1/todogroups/${groupId}`);
  }

  createTodoGroup(body: Pick<TodoGroup, 'text'>): Promise<string> {
    return this.create(GROUPS, body);
  }

  updateTodoGroup(groupId: string, change: TodoGroupChange): Promise<unknown> {
    return this.patch(path`v1/todogroups/${groupId}`, change);
  }

  /** With `cascade` the group's to-dos go too, otherwise they move into the default group. */
  deleteTodoGroup(groupId: string, cascade: boolean): Promise<unknown> {
    return this.delete(path`v1/todogroups/${groupId}`, { params: { cascade } });
  }

  completeTodoGroup(groupId: string): Promise<unknown> {
    return this.post(path`v1/todogroups/${groupId}/complete`, null);
  }

  reorderGroups(groupIds: readonly string[]): Promise<unknown> {
    return this.post(`${GROUPS}/reorder`, { groupIds });
  }

  /** Deletes the completed groups as well. */
  deleteAllCompletedTodos(): Promise<unknown> {
    return this.delete(`${GROUPS}/todos/completed`);
  }

  getTodoDueCounts(): Promise<TodoDueCounts> {
    return this.get(`${GROUPS}/todos/counts`);
  }

  async getGroupTodos(
    groupId: string,
    top = 25,
    skip = 0,
    status: TodoStatus = TodoStatus.Pending,
  ): Promise<TodoPage> {
    const { body, headers } = await this.getWithResponse<readonly Todo[] | null>(
      path`v1/todogroups/${groupId}/todos`,
      { params: { top, skip, status } },
    );
    return { todos: (body ?? []).map(withTasks), total: Number(headers.get('X-Total-Count') ?? 0) };
  }

  async getTodo(groupId: string, todoId: string): Promise<Todo> {
    return withTasks(await this.get<Todo>(path`v1/todogroups/${groupId}/todos/${todoId}`));
  }

  createTodo(groupId: string, body: NewTodo): Promise<string> {
    return this.create(path`v1/todogroups/${groupId}/todos`, body);
  }

  deleteTodo(groupId: string, todoId: string): Promise<unknown> {
    return this.delete(path`v1/todogroups/${groupId}/todos/${todoId}`);
  }

  /** Another `parentGroupId` moves the to-do there. */
  reorderTodo(
    groupId: string,
    todoId: string,
    place: { readonly position: TodoPosition; readonly parentGroupId: string },
  ): Promise<unknown> {
    return this.post(path`v1/todogroups/${groupId}/todos/${todoId}/reorder`, place);
  }

  getTasks(groupId: string, todoId: string): Promise<readonly TodoTask[]> {
    return this.get(path`v1/todogroups/${groupId}/todos/${todoId}/tasks`);
  }

  createTask(groupId: string, todoId: string, body: NewTodoTask): Promise<string> {
    return this.create(path`v1/todogroups/${groupId}/todos/${todoId}/tasks`, body);
  }

  updateTask(groupId: string, todoId: string, taskId: string, change: TodoTaskChange): Promise<unknown> {
    return this.patch(path`v1/todogroups/${groupId}/todos/${todoId}/tasks/${taskId}`, change);
  }

  completeTask(groupId: string, todoId: string, taskId: string): Promise<unknown> {
    return this.post(path`v1/todogroups/${groupId}/todos/${todoId}/tasks/${taskId}/complete`, null);
  }

  uncompleteTask(groupId: string, todoId: string, taskId: string): Promise<unknown> {
    return this.delete(path`v1/todogroups/${groupId}/todos/${todoId}/tasks/${taskId}/complete`);
  }

  deleteTask(groupId: string, todoId: string, taskId: string): Promise<unknown> {
    return this.delete(path`v1/todogroups/${groupId}/todos/${todoId}/tasks/${taskId}`);
  }

  reorderTasks(groupId: string, todoId: string, taskIds: readonly string[]): Promise<unknown> {
    return this.post(path`v1/todogroups/${groupId}/todos/${todoId}/tasks/reorder`, { taskIds });
  }

  /** The path names the to-do that gets the task, and `taskIds` its order with that task. */
  moveTask(
    groupId: string,
    todoId: string,
    taskId: string,
    move: { readonly sourceTodoId: string; readonly taskIds: readonly string[] },
  ): Promise<unknown> {
    return this.post(path`v1/todogroups/${groupId}/todos/${todoId}/tasks/${taskId}/move`, move);
  }

  private async create(collection: string, body: object): Promise<string> {
    const id = await this.post(collection, body, { returnLocationHeader: true });
    if (!id) {
      throw new Error('The service has not named the new id.');
    }
    return id;
  }
}

const withTasks = (todo: Todo): Todo => ({
  ...todo,
  tasks: sortBy(todo.tasks ?? [], 'displayOrder', false),
});
