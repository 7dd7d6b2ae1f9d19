import { computed, inject } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';

import { CommandQueue, isTemporary } from '@client/core/facade/command-queue';
import { Generation } from '@client/core/facade/generation';
import { sortBy } from '@client/core/utils/sorting';
import { Todo, TodoStatus } from '@common/protocol/todo-records';

import { TodosApi } from '../api/todos-api';
import { HeldTodo, TodosState, findTodo, listOf, withTodo } from './todos-state';

/** The state and the tools that the parts of the to-dos' store share. Create it in a field: it uses `inject`. */
export class TodoStore {
  readonly api = inject(TodosApi);
  readonly queue = new CommandQueue();

  constructor(
    readonly state: SignalState<TodosState>,
    readonly generation: Generation,
  ) {}

  readonly update = (change: (state: TodosState) => TodosState): void => patchState(this.state, change);

  /** Finds a to-do also by the id that it had before the service knew it. */
  readonly find = (todoId: string): HeldTodo | undefined =>
    findTodo(this.state(), this.queue.currentId(todoId));

  private readonly writtenTodo = computed(() => this.find(this.state.written()?.id ?? '')?.todo);

  /** Whether the person began to write in this list. */
  readonly isWrittenIn = (groupId: string, status: TodoStatus): boolean => {
    const written = this.state.written();
    return written?.status === status && this.queue.currentId(written.groupId) === groupId;
  };

  /** The to-dos that a list shows. The one in which the person writes stays in its place, though it is finished or moved. */
  readonly shownIn = (groupId: string, status: TodoStatus): readonly Todo[] => {
    const { todos } = listOf(this.state(), status, groupId);
    const written = this.writtenTodo();
    const isHere = this.isWrittenIn(groupId, status);
    if (!written || todos.includes(written) === isHere) {
      return todos;
    }
    return isHere
      ? sortBy([...todos, written], 'displayOrder', false)
      : todos.filter((todo) => todo !== written);
  };

  /**
   * An order by its present ids: without what has gone since it was seen, and with what has come behind the record that
   * it follows now.
   */
  readonly present = (
    ids: readonly string[],
    records: readonly { readonly id: string }[],
  ): readonly string[] => {
    const known = records.map(({ id }) => id);
    const order = ids.map(this.queue.currentId).filter((id) => known.includes(id));
    known.forEach((id, index) => {
      if (!order.includes(id)) {
        order.splice(order.indexOf(known[index - 1] ?? '') + 1, 0, id);
      }
    });
    return order;
  };

  /** Records that a failed command gives back, under their present ids. Those that were never created are left out. */
  readonly known = <T extends { readonly id: string }>(records: readonly T[]): readonly T[] =>
    records
      .map((record) => ({ ...record, id: this.queue.currentId(record.id) }))
      .filter(({ id }) => !isTemporary(id));

  readonly givenBack = (state: TodosState, todos: readonly Todo[]): TodosState =>
    this.known(todos)
      .map((todo) => ({
        ...todo,
        parentGroupId: this.queue.currentId(todo.parentGroupId),
        tasks: this.known(todo.tasks),
      }))
      .reduce(withTodo, state);
}
