import { SocketMessage } from '@common/protocol/socket-message';
import { TodoSocketMessage } from '@common/protocol/todo-records';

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

  handle(message: SocketMessage): void {
    const event = message as unknown as TodoSocketMessage;
    switch (event.type) {
      case 'TodoCreated':
        void this.onCreated(event.todoId, event.parentGroupId);
        break;
      case 'TodoReordered':
        void this.reader.refreshTodo(event.todoId, event.parentGroupId);
        break;
      case 'TodoUpdated':
      case 'TodoTaskCreated':
      case 'TodoTaskUpdated':
      case 'TodoTaskCompleted':
      case 'TodoTaskUncompleted':
      case 'TodoTaskDeleted':
      case 'TodoTasksReordered':
        void this.reader.refreshTodo(event.todoId);
        break;
      case 'TodoTaskMoved':
        void this.reader.refreshTodo(event.sourceTodoId);
        void this.reader.refreshTodo(event.targetTodoId);
        break;
      case 'TodoDeleted':
        this.fades.stop(event.todoId, this.store.find(event.todoId)?.todo.parentGroupId);
        this.store.update((state) => withoutTodo(state, event.todoId));
        break;
      case 'TodoGroupCreated':
      case 'TodoGroupUpdated':
      case 'TodoGroupsReordered':
        void this.reader.refreshGroups();
        break;
      case 'TodoGroupCompleted':
        void this.reader.refreshGroups();
        void this.reader.refreshLists(event.groupId);
        break;
      case 'TodoGroupDeleted':
        this.store.update((state) => withoutGroup(state, event.groupId));
        break;
      case 'TodosRebalanced':
        void this.reader.refreshLists(event.parentGroupId);
        break;
    }
  }

  /** A to-do of this window may be announced before the answer to its creation is here. */
  private async onCreated(todoId: string, groupId: string): Promise<void> {
    const belongs = this.store.generation.ofCommand();
    await this.store.queue.idle(groupId);
    if (belongs() && !this.store.find(todoId)) {
      await this.reader.refreshTodo(todoId, groupId);
    }
  }
}
