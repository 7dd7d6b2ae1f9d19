import { DestroyRef, inject } from '@angular/core';

import { withMarked } from '@client/core/utils/marked-ids';
import { TodoStatus } from '@common/protocol/todo-records';

import { TodoReader } from './todo-reader';
import { TodoStore } from './todo-store';
import { TodosState, changedTodo, withoutTodo } from './todos-state';

/** The time for which a finished to-do stays, so that a wrong click can be taken back. */
const FADE_MS = 3000;
/** The time that a row takes to leave. Only then does the to-do appear among the completed ones. */
const LEAVE_MS = 350;

/**
 * Lets finished to-dos and groups stay for a moment before they move to the completed ones. Create it in a
 * field: it uses `inject`.
 */
export class TodoFades {
  private readonly timers = new Map<string, ReturnType<typeof setTimeout>>();

  constructor(
    private readonly store: TodoStore,
    private readonly reader: TodoReader,
  ) {
    const stopAll = () => {
      this.timers.forEach((timer) => clearTimeout(timer));
      this.timers.clear();
    };
    store.generation.follow({ onReset: stopAll, onReload: () => undefined });
    inject(DestroyRef).onDestroy(stopAll);
  }

  /**
   * Keeps a to-do where it is while the person writes in it, or a group while they write a new one there. Call the result
   * when they have left it: if the to-do is finished, it fades from then on.
   */
  readonly hold = (groupId: string, todoId = ''): (() => void) => {
    const { status = TodoStatus.Pending } = this.store.find(todoId) ?? {};
    const written = { id: todoId, groupId, status };
    this.stop(todoId, groupId);
    this.store.update((state) => ({ ...state, written }));
    return () => {
      this.store.update((state) => (state.written === written ? { ...state, written: undefined } : state));
      const left = this.store.find(todoId)?.todo;
      if (left && status === TodoStatus.Pending && left.tasks.every((task) => task.completedDateTime)) {
        this.start(left.id);
      }
    };
  };

  /** `groupId` names the group if it is finished together with this to-do. */
  start(todoId: string, groupId?: string): void {
    // Puts it back among the open ones: what another device has finished lies among the completed ones by now.
    this.store.update((state) => changedTodo(marked(state, true, todoId, groupId), todoId, (todo) => todo));
    if (groupId) {
      this.wait(groupId, FADE_MS, () => this.endOfGroup(groupId));
    }
    this.wait(todoId, FADE_MS, () => void this.endOfTodo(todoId));
  }

  /** Ends all waiting, because the to-do isn't finished after all, or is deleted. */
  stop(todoId: string, groupId?: string): void {
    const ids = [todoId, ...(groupId ? [groupId] : [])];
    ids.forEach((id) => {
      clearTimeout(this.timers.get(this.store.queue.firstId(id)));
      this.timers.delete(this.store.queue.firstId(id));
    });
    this.store.update((state) => marked(state, false, this.store.queue.currentId(todoId), groupId));
  }

  private async endOfTodo(firstId: string): Promise<void> {
    const { state, queue, update, generation } = this.store;
    const belongs = generation.ofCommand();
    await queue.idle(firstId);
    const id = queue.currentId(firstId);
    // On a slow line the to-do may have been reopened or deleted while the service still answered.
    if (!belongs() || !state.fadingTodoIds().has(id)) {
      return;
    }
    const todo = this.store.find(id)?.todo;
    if (todo?.isComplete) {
      update((now) => marked(withoutTodo(now, id), false, id));
      // Read again, so that one that is deleted meanwhile doesn't come back.
      this.wait(id, LEAVE_MS, () => void this.reader.refreshTodo(id, todo.parentGroupId));
    } else {
      update((now) => marked(now, false, id));
      // Lists that were read meanwhile have left it out.
      void this.reader.refreshTodo(id);
    }
  }

  private endOfGroup(firstId: string): void {
    const id = this.store.queue.currentId(firstId);
    this.store.update((state) => ({
      ...state,
      fadingGroupIds: withMarked(state.fadingGroupIds, [id], false),
    }));
    void this.reader.refreshGroups();
    void this.reader.refreshLists(id);
  }

  private wait(id: string, time: number, then: () => void): void {
    const key = this.store.queue.firstId(id);
    clearTimeout(this.timers.get(key));
    const end = () => {
      this.timers.delete(key);
      then();
    };
    this.timers.set(key, setTimeout(end, time));
  }
}

function marked(state: TodosState, isIn: boolean, todoId: string, groupId?: string): TodosState {
  return {
    ...state,
    fadingTodoIds: withMarked(state.fadingTodoIds, [todoId], isIn),
    fadingGroupIds: withMarked(state.fadingGroupIds, groupId ? [groupId] : [], isIn),
  };
}
