import { ServerEventHandlers } from '@client/core/socket/server-events';

import { TodoFades } from './todo-fades';
import { TodoReader } from './todo-reader';
import { TodoStore } from './todo-store';
import { withoutGroup, withoutTodo } from './todos-state';

/**
 * Follows what happens to the person's to-dos in all their windows, this one included. Events carry ids only,
 * so the records are read again.
 */
export class TodoEvents {
  constructor(
    private readonly store: TodoStore,
    private readonly reader: TodoReader,
    private readonly fades: TodoFades,
  ) {}

  private readonly refreshTodo = ({ todoId }: { readonly todoId: string }) => this.reader.refreshTodo(todoId);
  private readonly refreshGroups = () => this.reader.refreshGroups();

  readonly handlers: ServerEventHandlers = {
    TodoCreated: ({ todoId, parentGroupId }) => this.onCreated(todoId, parentGroupId),
    TodoReordered: ({ todoId, parentGroupId }) => this.reader.refreshTodo(todoId, parentGroupId),
    TodoUpdated: this.refreshTodo,
    TodoTaskCreated: this.refreshTodo,
    TodoTaskUpdated: this.refreshTodo,
    TodoTaskCompleted: this.refreshTodo,
    TodoTaskUncompleted: this.refreshTodo,
    TodoTaskDeleted: this.refreshTodo,
    TodoTasksReordered: this.refreshTodo,
    TodoTaskMoved: ({ sourceTodoId, targetTodoId }) =>
      Promise.all([this.reader.refreshTodo(sourceTodoId), this.reader.refreshTodo(targetTodoId)]),
    TodoDeleted: ({ todoId }) => {
      this.fades.stop(todoId, this.store.find(todoId)?.todo.parentGroupId);
      this.store.update((state) => withoutTodo(state, todoId));
    },
    TodoGroupCreated: this.refreshGroups,
    TodoGroupUpdated: this.refreshGroups,
    TodoGroupsReordered: this.refreshGroups,
    TodoGroupCompleted: ({ groupId }) =>
      Promise.all([this.reader.refreshGroups(), this.reader.refreshLists(groupId)]),
    TodoGroupDeleted: ({ groupId }) => this.store.update((state) => withoutGroup(state, groupId)),
    TodosRebalanced: ({ parentGroupId }) => this.reader.refreshLists(parentGroupId),
  };

  /** A to-do of this window may be announced before the answer to its creation is here. */
  private async onCreated(todoId: string, groupId: string): Promise<void> {
    const belongs = this.store.generation.ofCommand();
    await this.store.queue.idle(groupId);
    if (belongs() && !this.store.find(todoId)) {
      await this.reader.refreshTodo(todoId, groupId);
    }
  }
}
