import { Service, computed, effect, inject, signal, untracked } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BaseFacade } from '@client/core/facade/base-facade';
import { ServerEvents } from '@client/core/socket/server-events';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';
import { TodoGroup, TodoStatus } from '@common/protocol/todo-records';

import { TodosPanel } from '../todos-panel';
import { CommandRunner } from './command-runner';
import { GroupCommands } from './group-commands';
import { TaskCommands } from './task-commands';
import { TodoCommands } from './todo-commands';
import { TodoEvents } from './todo-events';
import { TodoFades } from './todo-fades';
import { TodoReader } from './todo-reader';
import { TodoStore } from './todo-store';
import { NO_TODOS, TodosState, listOf } from './todos-state';

const SHOW_COMPLETED = 'todos-show-completed';

/**
 * The person's to-dos, for all screens. Every command shows at once and never fails towards its caller: what
 * couldn't be saved is taken back, with a toast.
 */
@Service()
export class TodosFacade extends BaseFacade<TodosState> {
  override readonly state = this.initState(NO_TODOS);
  private readonly isAuthenticated = inject(AuthFacade).isAuthenticated;
  private readonly isShown = inject(TodosPanel).isVisible;

  private readonly store = new TodoStore(this.state, this.generation);
  private readonly reader = new TodoReader(this.store, this.isShown);
  private readonly fades = new TodoFades(this.store, this.reader);
  private readonly runner = new CommandRunner(this.store, this.reader);
  private readonly groupCommands = new GroupCommands(this.store, this.runner, this.fades);
  private readonly todoCommands = new TodoCommands(this.store, this.runner, this.reader, this.fades);
  private readonly taskCommands = new TaskCommands(this.store, this.runner, this.fades, this.todoCommands);

  readonly groups = this.state.groups;
  /** Whether there are no groups to show yet. They stay on screen while they are read again. */
  readonly groupsLoading = computed(() => this.reader.firstGroupsStatus() === 'loading');
  readonly groupsErrored = computed(() => this.reader.groupsStatus() === 'failed');
  readonly fadingTodoIds = this.state.fadingTodoIds;
  readonly fadingGroupIds = this.state.fadingGroupIds;
  /** The open groups. A finished one stays among them until its last to-do and whoever writes there have left. */
  readonly pendingGroups = computed(() =>
    this.groups().filter(
      ({ id, isCompleted }) =>
        !isCompleted ||
        this.store.isWrittenIn(id, TodoStatus.Pending) ||
        this.todosOfGroup(id, TodoStatus.Pending).length > 0,
    ),
  );
  readonly completedGroups = computed(() =>
    this.groups()
      .filter((group) => !this.pendingGroups().includes(group))
      .toSorted(byCompletion),
  );
  /** The groups in the list of completed to-dos. Open groups have some as well. */
  readonly completedListGroups = computed(() => [...this.pendingGroups(), ...this.completedGroups()]);
  /**
   * Whether the groups have to be told apart: there is another one than the default group. A group's own field stays while
   * the person writes a new to-do there.
   */
  readonly groupsShown = computed(
    () => this.state.written()?.id === '' || this.pendingGroups().some(({ isDefault }) => !isDefault),
  );

  private readonly completedIsShown = signal(
    BrowserStorageService.getLocalStorageItem(SHOW_COMPLETED) === 'true',
  );
  readonly showCompleted = this.completedIsShown.asReadonly();
  readonly creatingGroup = this.state.creatingGroup;

  /** The key for the row of a group, to-do or task. It stays when the service gives the real id. */
  readonly trackKey = this.store.queue.firstId;
  /** The id that something has by now. */
  readonly currentId = this.store.queue.currentId;

  readonly createGroup = this.groupCommands.createGroup;
  readonly renameGroup = this.groupCommands.renameGroup;
  readonly setGroupColor = this.groupCommands.setGroupColor;
  readonly setGroupCollapsed = this.groupCommands.setGroupCollapsed;
  readonly reorderGroups = this.groupCommands.reorderGroups;
  readonly deleteGroup = this.groupCommands.deleteGroup;
  readonly markGroupComplete = this.groupCommands.markGroupComplete;
  readonly deleteAllCompletedTodos = this.groupCommands.deleteAllCompletedTodos;

  readonly createTodo = this.todoCommands.createTodo;
  readonly deleteTodo = this.todoCommands.deleteTodo;
  readonly hold = this.fades.hold;
  readonly reorderTodo = this.todoCommands.reorderTodo;
  readonly moveTodoToGroup = this.todoCommands.moveTodoToGroup;

  readonly createTask = this.taskCommands.createTask;
  readonly updateTaskText = this.taskCommands.updateTaskText;
  readonly toggleTaskComplete = this.taskCommands.toggleTaskComplete;
  readonly setTaskPriority = this.taskCommands.setTaskPriority;
  readonly setTaskDueDate = this.taskCommands.setTaskDueDate;
  readonly reorderTasks = this.taskCommands.reorderTasks;
  readonly moveTask = this.taskCommands.moveTask;
  readonly deleteTask = this.taskCommands.deleteTask;

  readonly loadGroups = this.reader.loadGroups;
  readonly retryGroups = this.reader.retryGroups;

  constructor() {
    super();
    inject(ServerEvents).on(new TodoEvents(this.store, this.reader, this.fades).handlers);
    this.on('FirstSocketConnected', () => this.reader.catchUp());
    effect(() => {
      if (this.isAuthenticated() && this.reader.groupsStatus() === 'not asked') {
        untracked(() => void this.loadGroups());
      }
    });
  }

  override initData(): void {
    this.reader.catchUp();
  }

  // The functions below read signals, so that templates and `computed` follow them.
  readonly todosOfGroup = this.store.shownIn;
  readonly allLoaded = (groupId: string, status: TodoStatus): boolean =>
    listOf(this.state(), status, groupId).isWhole;
  readonly isLoading = (groupId: string, status: TodoStatus): boolean =>
    this.reader.listStatus(groupId, status) === 'loading';
  readonly isErrored = (groupId: string, status: TodoStatus): boolean =>
    this.reader.listStatus(groupId, status) === 'failed';

  /** Call this when a list comes on screen. */
  async showTodos(groupId: string, status: TodoStatus): Promise<void> {
    if (!untracked(() => this.isErrored(groupId, status))) {
      await this.reader.showList(groupId, status);
    }
  }

  /** Loads the next page, unless everything is there or the last attempt has failed. */
  async loadTodos(groupId: string, status: TodoStatus): Promise<void> {
    if (!untracked(() => this.isErrored(groupId, status))) {
      await this.retryTodos(groupId, status);
    }
  }

  retryTodos(groupId: string, status: TodoStatus): Promise<void> {
    return this.reader.loadPage(groupId, status);
  }

  toggleShowCompleted(): void {
    this.completedIsShown.update((isShown) => !isShown);
    BrowserStorageService.setLocalStorageItem(SHOW_COMPLETED, String(this.showCompleted()));
  }

  beginCreateGroup(): void {
    patchState(this.state, { creatingGroup: true });
  }

  cancelCreateGroup(): void {
    patchState(this.state, { creatingGroup: false });
  }
}

const byCompletion = (a: TodoGroup, b: TodoGroup) =>
  (b.completedDateTime ?? '').localeCompare(a.completedDateTime ?? '') || a.id.localeCompare(b.id);
