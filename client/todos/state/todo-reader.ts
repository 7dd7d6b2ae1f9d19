import { isTemporary } from '@client/core/facade/command-queue';
import { Generation } from '@client/core/facade/generation';
import { Loader, Reading } from '@client/core/facade/loader';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { Todo, TodoGroup, TodoStatus } from '@common/protocol/todo-records';

import { ListAnswer, idsRead, withAnswer } from './todo-pages';
import { TodoStore } from './todo-store';
import { findTodo, listOf, withGroups, withTodo, withoutTodo } from './todos-state';

const PAGE_SIZE = 25;
/** The size of all pages but the first. They are read to be counted, and there may be thousands of to-dos. */
const FURTHER_PAGE_SIZE = 200;

/** Commands on groups go out one after the other under this id. */
export const GROUPS = 'groups';

const STATUSES = Object.values(TodoStatus);

interface ReadList {
  readonly answer: ListAnswer;
  /** The object in `outdated` for which the list was read from the start. */
  readonly mark: object | undefined;
}

/**
 * Reads groups, their lists and single to-dos. No answer overwrites what a command is changing: that is read
 * when the command has ended.
 */
export class TodoReader {
  private readonly generation: Generation;
  /** Lists to read again from the start, with a new object each time that this is asked for. */
  private readonly outdated = new Map<string, object>();

  private readonly groups: Loader<string, readonly TodoGroup[]>;
  private readonly lists: Readonly<Record<TodoStatus, Loader<string, ReadList>>>;
  private readonly todos: Loader<string, Todo>;

  constructor(
    private readonly store: TodoStore,
    private readonly isShown: () => boolean,
  ) {
    this.generation = store.generation;
    // Registered before the loaders, which read again at once after an outage.
    this.generation.follow({
      onReset: () => this.outdated.clear(),
      onReload: () => STATUSES.forEach((status) => this.outdate(status, this.heldLists(status))),
    });
    this.groups = new Loader(this.readingGroups(), this.generation);
    this.lists = {
      Pending: this.listLoader(TodoStatus.Pending, 'Failed to load to dos'),
      Completed: this.listLoader(TodoStatus.Completed, 'Failed to load completed to dos'),
    };
    this.todos = new Loader(this.readingTodos(), this.generation);
  }

  readonly groupsStatus = () => this.groups.status();
  readonly firstGroupsStatus = () => this.groups.firstStatus();
  readonly listStatus = (groupId: string, status: TodoStatus) => this.lists[status].status(groupId);

  readonly loadGroups = (): Promise<void> => this.groups.load();
  readonly retryGroups = (): Promise<void> => this.groups.refreshOrJoin();
  readonly refreshGroups = (): Promise<void> => this.groups.refresh();

  /** Reads the first page of a list, or all that is held of it if something has changed while nobody looked. */
  async showList(groupId: string, status: TodoStatus): Promise<void> {
    const { todos } = listOf(this.store.state(), status, groupId);
    if (!todos.length || this.outdated.has(keyOf(groupId, status))) {
      await this.loadPage(groupId, status);
    }
  }

  /** Reads the next page of a list, or the whole list again if it may be outdated. */
  async loadPage(groupId: string, status: TodoStatus): Promise<void> {
    const { isWhole } = listOf(this.store.state(), status, groupId);
    if (!isTemporary(groupId) && (!isWhole || this.outdated.has(keyOf(groupId, status)))) {
      await this.lists[status].refreshOrJoin(groupId);
    }
  }

  /** Reads what is held of a group's lists again. The old to-dos show until then. */
  async refreshLists(groupId: string): Promise<void> {
    const held = STATUSES.filter((status) => this.heldLists(status).includes(groupId));
    await Promise.all(
      held.map((status) => {
        this.outdate(status, [groupId]);
        return this.lists[status].refresh(groupId);
      }),
    );
  }

  async refreshTodo(todoId: string, groupId = this.store.find(todoId)?.todo.parentGroupId): Promise<void> {
    const id = this.store.queue.currentId(todoId);
    if (groupId && !isTemporary(id) && !isTemporary(groupId)) {
      await this.todos.refresh(keyOf(groupId, id));
    }
  }

  /** Reads again what is on screen, because events may have been missed. */
  catchUp(): void {
    this.groups.distrust();
    for (const status of STATUSES) {
      const ids = this.heldLists(status).filter((id) => this.lists[status].status(id) !== 'loading');
      this.outdate(status, ids);
      if (ids.length) {
        this.lists[status].distrust(...ids);
      }
    }
  }

  private heldLists(status: TodoStatus): readonly string[] {
    return [...this.store.state().lists[status].keys()].filter((id) => !isTemporary(id));
  }

  private outdate(status: TodoStatus, groupIds: readonly string[]): void {
    groupIds.forEach((id) => this.outdated.set(keyOf(id, status), {}));
  }

  private readingGroups(): Reading<string, readonly TodoGroup[]> {
    const { state, update, queue, api } = this.store;
    return {
      read: async () => {
        await queue.idle(GROUPS);
        return api.getTodoGroups();
      },
      write: (groups) =>
        update((now) => withGroups(now, [...groups, ...now.groups.filter(({ id }) => isTemporary(id))])),
      held: () => state.groups(),
      isShown: () => true,
      failure: 'Failed to load to do groups',
    };
  }

  private listLoader(status: TodoStatus, failure: string): Loader<string, ReadList> {
    const { state, update, queue } = this.store;
    const idsOf = (groupId: string) => idsRead(listOf(state(), status, groupId), status);
    return new Loader(
      {
        read: ([groupId = '']) => this.readList(groupId, status),
        write: ({ answer, mark }, [groupId = '']) => {
          const key = keyOf(groupId, status);
          if (this.outdated.get(key) === mark) {
            this.outdated.delete(key);
          }
          // The to-do in which the person writes stays, though the list may be without it, and is read for itself.
          const written = this.store.isWrittenIn(groupId, status) && state.written()?.id;
          update((now) =>
            withAnswer(now, status, groupId, answer, (id) => id === written || queue.isBusy(id)),
          );
          if (written) {
            void this.refreshTodo(written);
          }
        },
        // Compares the ids, not their number: pages are read by position, so if one to-do goes and another one comes
        // meanwhile, the next page begins elsewhere although there are as many as before.
        held: (groupId) => idsOf(groupId)?.toSorted().join(),
        isShown: this.isShown,
        mostKeys: 1,
        failure,
      },
      this.generation,
    );
  }

  /** Reads the next page, or as many as are held if the list is read again. */
  private async readList(groupId: string, status: TodoStatus): Promise<ReadList> {
    const { state, api, queue } = this.store;
    const list = listOf(state(), status, groupId);
    const mark = this.outdated.get(keyOf(groupId, status));
    const settled = { ...list, todos: list.todos.filter(({ id }) => !queue.isBusy(id)) };
    const skip = mark ? 0 : (idsRead(settled, status)?.length ?? 0);
    const wanted = mark ? list.todos.length : 0;
    const todos: Todo[] = [];
    let isWhole = false;
    do {
      const start = skip + todos.length;
      const page = await api.getGroupTodos(groupId, start ? FURTHER_PAGE_SIZE : PAGE_SIZE, start, status);
      todos.push(...page.todos);
      isWhole = !page.todos.length || skip + todos.length >= page.total;
    } while (!isWhole && todos.length < wanted);
    const isFromStart = Boolean(mark) || list.readTo === undefined;
    return { answer: { todos, isWhole, isFromStart, before: list.todos }, mark };
  }

  private readingTodos(): Reading<string, Todo> {
    const { state, update, queue, api } = this.store;
    const partsOf = (key = '') => key.split('/') as [groupId: string, todoId: string];
    return {
      read: async ([key]) => {
        const [groupId, todoId] = partsOf(key);
        await queue.idle(todoId);
        return api.getTodo(groupId, todoId);
      },
      write: (todo) => {
        if (!queue.isBusy(todo.id)) {
          update((now) => withTodo(now, todo));
        }
      },
      held: (key) => findTodo(state(), partsOf(key)[1])?.todo,
      // The to-do was deleted, or has moved. Then it stays until it has been read in its new group.
      onRefusal: ([key = '']) => {
        const [groupId, todoId] = partsOf(key);
        const error = this.todos.errorOf(key);
        const isGone = isHttpErrorResponse(error) && error.status === 404;
        const isFollowed = this.todos.loadingKeys().some((other) => partsOf(other)[1] === todoId);
        if (isGone && !isFollowed && findTodo(state(), todoId)?.todo.parentGroupId === groupId) {
          update((now) => withoutTodo(now, todoId));
        }
      },
    };
  }
}

const keyOf = (...parts: readonly string[]) => parts.join('/');
