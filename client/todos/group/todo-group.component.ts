import {
  CdkDrag,
  CdkDragDrop,
  CdkDragPlaceholder,
  CdkDragPreview,
  CdkDropList,
} from '@angular/cdk/drag-drop';
import {
  CdkContextMenuTrigger,
  CdkMenu,
  CdkMenuItem,
  CdkMenuItemRadio,
  CdkMenuTrigger,
} from '@angular/cdk/menu';
import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { TodayClock } from '@client/core/dates/today-clock';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { Chevron_Down, Delete_Fill, Grab, IconComponent, Plus } from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { IsolateMenuStacksDirective } from '@client/ui-kit/menu/isolate-menu-stacks.directive';
import { MenuFocusDirective } from '@client/ui-kit/menu/menu-focus.directive';
import { CollapseComponent } from '@client/ui-kit/motion/collapse.component';
import { InViewportDirective } from '@client/ui-kit/scroll/in-viewport.directive';
import { Todo, TodoGroup, TodoStatus, TodoType } from '@common/protocol/todo-records';

import { AddTodoInputComponent } from '../add/add-todo-input.component';
import { TodoCardComponent } from '../card/todo-card.component';
import { DraggedDirective, DropZoneDirective, DropZones } from '../panel/drop-zones';
import { GripDirective } from '../panel/grip.directive';
import { NearViewDirective } from '../panel/near-view.directive';
import { TodosFacade } from '../state/todos.facade';
import { DeleteGroupDialogComponent, DeletedGroup } from './delete-group-dialog.component';
import { positionBelow } from './drop-position';
import { dueCountsOf } from './due-counts';
import { COLOR_PRESETS, accentOf, knownColor } from './group-colors';
import { RenameGroupDialogComponent } from './rename-group-dialog.component';

/** The number of cards that get their place at first; more than fit into a tall window. */
const ROWS_AT_ONCE = 25;

// Sizes of a card in pixels, and how many letters fit into a line.
const CARD_FRAME = 22;
const TASK_FRAME = 8;
const LINE = 20;
const LINE_LENGTH = 34;
const SOURCE = 33;

/** A group of to-dos, with either its open or its completed ones. */
@Component({
  selector: 'halvio-todo-group',
  imports: [
    AddTodoInputComponent,
    ButtonComponent,
    CdkContextMenuTrigger,
    CdkDrag,
    CdkDragPlaceholder,
    CdkDragPreview,
    CdkDropList,
    CdkMenu,
    CdkMenuItem,
    CdkMenuItemRadio,
    CdkMenuTrigger,
    CollapseComponent,
    DraggedDirective,
    DropZoneDirective,
    GripDirective,
    IconComponent,
    InViewportDirective,
    IsolateMenuStacksDirective,
    ListItemComponent,
    LoaderComponent,
    MatTooltip,
    MenuFocusDirective,
    NearViewDirective,
    TodoCardComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './todo-group.component.html',
  styleUrl: './todo-group.component.scss',
  host: {
    '[class.faded]': 'isFading() || isInCompletedList()',
    '[style.--accent]': 'accent()',
  },
})
export class TodoGroupComponent {
  readonly group = input.required<TodoGroup>();
  readonly status = input.required<TodoStatus>();
  /** Hides the header where the default group is the only one, which then looks like a plain list. */
  readonly hideHeader = input(false);
  /** Shows the handle by which the list moves the group. */
  readonly showDragHandle = input(false);
  readonly hasOtherGroups = input(false);

  private readonly todosFacade = inject(TodosFacade);
  private readonly clock = inject(TodayClock);
  private readonly dialogs = inject(DialogService);

  protected readonly icons = { Chevron_Down, Delete_Fill, Grab, Plus };
  protected readonly colors = COLOR_PRESETS.map((name, index) => ({ name, index, fill: accentOf(index) }));
  protected readonly groupColor = computed(() => knownColor(this.group().color));
  protected readonly accent = computed(() => accentOf(this.group().color));

  protected readonly isInCompletedList = computed(() => this.status() === TodoStatus.Completed);
  protected readonly todos = inject(DropZones).still(() =>
    this.todosFacade.todosOfGroup(this.group().id, this.status()),
  );
  /** A long list grows turn by turn, so that the first screen doesn't wait for its end. */
  private readonly rowCount = signal(ROWS_AT_ONCE);
  protected readonly rows = computed(() => this.todos().slice(0, this.rowCount()));
  protected readonly isWhole = computed(() => this.todosFacade.allLoaded(this.group().id, this.status()));
  protected readonly isLoading = computed(() => this.todosFacade.isLoading(this.group().id, this.status()));
  protected readonly hasFailed = computed(() => this.todosFacade.isErrored(this.group().id, this.status()));
  protected readonly trackKey = this.todosFacade.trackKey;
  protected readonly isCollapsed = computed(() => {
    const { isPendingCollapsed = false, isCompletedCollapsed = false } = this.group();
    return this.isInCompletedList() ? isCompletedCollapsed : isPendingCollapsed;
  });
  protected readonly isFading = computed(() => this.todosFacade.fadingGroupIds().has(this.group().id));
  protected readonly canDrag = computed(
    () => !this.isInCompletedList() && (this.todos().length > 1 || this.hasOtherGroups()),
  );
  protected readonly dueCounts = computed(() => {
    this.clock.today();
    this.clock.duenessTick();
    return this.isInCompletedList() ? [] : dueCountsOf(this.todos(), new Date());
  });
  protected readonly dueText = computed(() =>
    this.dueCounts()
      .map(({ phrase }) => phrase)
      .join(', '),
  );
  protected readonly showAddTodo = signal(false);
  /** Whether the list stays on screen while it is read again, with what is being written in it. */
  protected readonly isKept = computed(() => this.isWhole() || this.todos().length > 0 || this.showAddTodo());

  constructor() {
    effect((onCleanup) => {
      if (this.rowCount() < this.todos().length) {
        const timer = setTimeout(() => this.rowCount.update((count) => count + ROWS_AT_ONCE));
        onCleanup(() => clearTimeout(timer));
      }
    });
    const hasTodos = computed(() => this.todos().length > 0);
    // Loads a further page when the end of the list comes into view, or at once if the header counts what is in it.
    effect(() => {
      const isCounted = !this.hideHeader() && !this.isInCompletedList();
      if (isCounted && hasTodos() && !this.isWhole() && !this.isLoading() && !this.hasFailed()) {
        untracked(() => this.loadMore());
      }
    });
    effect(() => {
      hasTodos();
      const { id } = this.group();
      const status = this.status();
      untracked(() => void this.todosFacade.showTodos(id, status));
    });
  }

  /** Estimates the height of a card before it has been drawn. */
  protected heightOf({ tasks, type }: Todo): number {
    const lines = tasks.reduce((sum, { text }) => sum + Math.ceil(text.length / LINE_LENGTH), 0);
    return CARD_FRAME + TASK_FRAME * tasks.length + LINE * lines + (type === TodoType.Plain ? 0 : SOURCE);
  }

  protected loadMore(): void {
    void this.todosFacade.loadTodos(this.group().id, this.status());
  }

  protected retry(): void {
    void this.todosFacade.retryTodos(this.group().id, this.status());
  }

  protected toggleCollapsed(): void {
    this.collapse(!this.isCollapsed());
    this.showAddTodo.update((isShown) => isShown && !this.isCollapsed());
  }

  protected toggleAddTodo(): void {
    const opens = this.isCollapsed() || !this.showAddTodo();
    this.showAddTodo.set(opens);
    if (opens) {
      this.collapse(false);
    }
  }

  private collapse(isCollapsed: boolean): void {
    void this.todosFacade.setGroupCollapsed(this.group().id, this.status(), isCollapsed);
  }

  protected openRenameDialog(): void {
    void this.dialogs.open(RenameGroupDialogComponent, { data: { group: this.group() } });
  }

  protected setColor(color: number): void {
    void this.todosFacade.setGroupColor(this.group().id, color);
  }

  protected markCompleted(): void {
    const complete = () => void this.todosFacade.markGroupComplete(this.group().id);
    if (this.isWhole() && !this.todos().length) {
      complete();
      return;
    }
    void this.dialogs.confirm(
      {
        title: 'Complete group',
        message:
          'This group still has pending to dos. Completing the group will mark all of them as completed.',
        primaryButton: 'Complete group',
      },
      complete,
    );
  }

  protected deleteGroup(): void {
    void this.dialogs.open<DeleteGroupDialogComponent, DeletedGroup>(
      DeleteGroupDialogComponent,
      { data: { dangerButton: 'Delete group', secondaryButton: 'Delete group & to dos' } },
      ({ cascade }) => void this.todosFacade.deleteGroup(this.group().id, cascade),
    );
  }

  protected onTodoDrop(drop: CdkDragDrop<readonly Todo[]>): void {
    const { previousIndex, currentIndex, previousContainer, container } = drop;
    const todo = previousContainer.data[previousIndex];
    const isOwn = previousContainer === container;
    if (!todo || (isOwn && previousIndex === currentIndex)) {
      return;
    }
    // The list has stood still during the drag, so others may have come or gone.
    const { currentId, reorderTodo, moveTodoToGroup } = this.todosFacade;
    const { id } = this.group();
    const isOther = (other: Todo) => currentId(other.id) !== currentId(todo.id);
    const above = container.data.filter(isOther).slice(0, currentIndex);
    const position = positionBelow(
      above.map((other) => currentId(other.id)),
      this.todosFacade.todosOfGroup(id, this.status()).filter(isOther),
    );
    void (isOwn ? reorderTodo(todo.id, position) : moveTodoToGroup(todo.id, position, id));
  }
}
