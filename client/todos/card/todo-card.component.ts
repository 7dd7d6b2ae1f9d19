import { CdkDrag, CdkDragDrop, CdkDropList, moveItemInArray } from '@angular/cdk/drag-drop';
import { CdkContextMenuTrigger, CdkMenu, CdkMenuItem } from '@angular/cdk/menu';
import {
  ApplicationRef,
  Component,
  DestroyRef,
  ElementRef,
  computed,
  effect,
  inject,
  input,
  signal,
  untracked,
  viewChild,
  viewChildren,
} from '@angular/core';

import { EventUtils } from '@client/core/utils/event-utils';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { MenuFocusDirective } from '@client/ui-kit/menu/menu-focus.directive';
import { CollapseComponent } from '@client/ui-kit/motion/collapse.component';
import { Todo, TodoTask, TodoType } from '@common/protocol/todo-records';

import { NextLineComponent } from '../add/next-line.component';
import { DraggedDirective, DropZoneDirective } from '../panel/drop-zones';
import { GripDirective } from '../panel/grip.directive';
import { TodosFacade } from '../state/todos.facade';
import { UnsavedItem, UnsavedTexts } from '../state/unsaved-texts';
import { TodoTaskComponent } from '../task/todo-task.component';
import { nextDraftDisplayOrder } from './draft-order';
import { JumpToTodoTarget } from './jump-to-todo-target';
import { TodoSourceComponent } from './todo-source.component';
import { TodoTarget } from './todo-target';

type Draft = Pick<UnsavedItem, 'key' | 'after'> & Partial<UnsavedItem>;

interface Row {
  readonly key: string;
  readonly order: number;
  readonly task?: TodoTask;
  readonly draft?: Draft;
}

/** A to-do: its tasks, the line in which further ones are written, and where it came from. */
@Component({
  selector: 'halvio-todo-card',
  imports: [
    CdkContextMenuTrigger,
    CdkDrag,
    CdkDropList,
    CdkMenu,
    CdkMenuItem,
    CollapseComponent,
    DraggedDirective,
    DropZoneDirective,
    FocusOnShowDirective,
    GripDirective,
    ListItemComponent,
    MenuFocusDirective,
    NextLineComponent,
    TodoSourceComponent,
    TodoTaskComponent,
  ],
  templateUrl: './todo-card.component.html',
  styleUrl: './todo-card.component.scss',
  host: { '[class.fading]': 'isFading()' },
})
export class TodoCardComponent {
  readonly todo = input.required<Todo>();
  /** Shows the handle by which the group moves the whole card. */
  readonly showDragHandle = input(false);

  private readonly todos = inject(TodosFacade);
  private readonly unsaved = inject(UnsavedTexts);
  private readonly dialogs = inject(DialogService);
  private readonly app = inject(ApplicationRef);
  protected readonly jumps = inject(JumpToTodoTarget);
  private readonly draftFields = viewChildren<ElementRef<HTMLTextAreaElement>>('draftField');
  private readonly list = viewChild.required<unknown, ElementRef<HTMLElement>>('list', { read: ElementRef });

  protected readonly target = new TodoTarget(this.todo);
  protected readonly isFading = computed(() => this.todos.fadingTodoIds().has(this.todo().id));
  protected readonly canDragTasks = computed(() => !this.todo().isComplete);
  protected readonly isMessage = computed(() => this.todo().type === TodoType.Message);

  /** The new task that is being written, behind all tasks up to this display order. */
  private readonly draft = signal<Draft | undefined>(undefined);
  private readonly todoKey = computed(() => this.todos.trackKey(this.todo().id));
  /** The tasks, with those between them that are still being written or couldn't be saved. */
  protected readonly rows = computed((): readonly Row[] => {
    const draft = this.draft();
    const drafts = [...this.unsaved.newIn(this.todoKey()), ...(draft ? [draft] : [])];
    return [
      // A new task keeps its row, and with it the focus, when the service gives it its id.
      ...this.todo().tasks.map((task) => ({
        key: this.todos.trackKey(task.id),
        order: task.displayOrder,
        task,
      })),
      ...drafts.map((one) => ({ key: one.key, order: one.after, draft: one })),
    ].toSorted((a, b) => a.order - b.order);
  });
  protected readonly hasTaskFocus = signal(false);
  /**
   * Whether the person writes here. While the to-do fades, the focus alone doesn't tell: the menu that has finished the
   * to-do gives it back to the field.
   */
  protected readonly isWritten = signal(false);

  constructor() {
    effect(() => {
      const tasks = this.todo().tasks.map(({ id, text }) => ({ key: this.todos.trackKey(id), text }));
      this.unsaved.dropCreated(this.todoKey(), tasks);
    });
    // The to-do may go on in another group.
    inject(DestroyRef).onDestroy(() => {
      const drafts = this.rows().flatMap(({ draft }) => draft ?? []);
      this.draftFields().forEach(({ nativeElement }, index) => this.leaveDraft(drafts[index], nativeElement));
    });
    effect((onCleanup) => {
      if (this.isWritten()) {
        const { id, parentGroupId } = untracked(this.todo);
        onCleanup(untracked(() => this.todos.hold(parentGroupId, id)));
      }
    });
  }

  protected openDraft(after: number): void {
    this.draft.set({ key: crypto.randomUUID(), after });
    // Draws the new field at once, since the next letter is already meant for it.
    this.app.tick();
  }

  protected addTaskAtEnd(): void {
    const last = this.todo().tasks.at(-1);
    const draft = this.draft();
    const field = document.activeElement;
    if (draft && field instanceof HTMLTextAreaElement) {
      this.continueAfter(draft, field);
    } else if (last) {
      this.openDraft(last.displayOrder);
    }
  }

  protected onDraftKeydown(event: KeyboardEvent, draft: Draft): void {
    if (EventUtils.isComposing(event) || !['Enter', 'Escape', 'Tab'].includes(event.key)) {
      return;
    }
    EventUtils.preventBubble(event);
    const field = event.target as HTMLTextAreaElement;
    if (event.key === 'Enter' && event.shiftKey) {
      this.continueAfter(draft, field);
      return;
    }
    if (event.key === 'Escape') {
      this.closeDraft(draft);
    } else {
      this.commitDraft(draft, field);
    }
    // The field disappears, so the focus moves to the task above it.
    field
      .closest('[role=listitem]')
      ?.previousElementSibling?.querySelector<HTMLElement>('input:enabled')
      ?.focus();
  }

  protected leaveDraft(draft: Draft | undefined, field: HTMLTextAreaElement): void {
    if (draft && field.value !== draft.text) {
      this.commitDraft(draft, field);
    }
  }

  protected commitDraft(draft: Draft, field: HTMLTextAreaElement): void {
    // A field that disappears loses the focus as well, and has been saved by then.
    if (this.rows().some(({ key }) => key === draft.key)) {
      this.closeDraft(draft);
      this.save(draft, field);
    }
  }

  private continueAfter(draft: Draft, field: HTMLTextAreaElement): void {
    const after = this.save(draft, field);
    if (after !== undefined) {
      this.closeDraft(draft);
      this.openDraft(after);
    }
  }

  /** Makes a task of each line. Gives the display order of the last one, if there was something to save. */
  private save({ after }: Draft, field: HTMLTextAreaElement): number | undefined {
    const texts = field.value
      .split('\n')
      .map((text) => text.trim())
      .filter(Boolean);
    const { id, tasks } = this.todo();
    const key = this.todoKey();
    const besides = tasks.map((task) => this.todos.trackKey(task.id));
    let last: number | undefined;
    for (const text of texts) {
      const displayOrder = nextDraftDisplayOrder(tasks, last ?? after);
      void this.todos
        .createTask(id, { text, displayOrder })
        .then((taskId) => taskId ?? this.unsaved.keepNew(key, { text, after: displayOrder, besides }));
      last = displayOrder;
    }
    return last;
  }

  private closeDraft({ key }: Draft): void {
    this.draft.update((draft) => (draft?.key === key ? undefined : draft));
    this.unsaved.dropNew(this.todoKey(), key);
  }

  protected onTaskDrop(drop: CdkDragDrop<readonly TodoTask[]>): void {
    const { id, tasks } = this.todo();
    const { previousIndex, currentIndex, previousContainer, container } = drop;
    const ids = tasks.map((task) => task.id);
    if (previousContainer !== container) {
      const task = previousContainer.data[previousIndex];
      if (task) {
        ids.splice(currentIndex, 0, task.id);
        void this.todos.moveTask(task.todoId, id, task.id, ids);
      }
    } else if (previousIndex !== currentIndex) {
      moveItemInArray(ids, previousIndex, currentIndex);
      void this.todos.reorderTasks(id, ids);
    }
  }

  protected delete(): void {
    void this.dialogs.confirm(
      {
        title: 'Delete to do',
        message: 'Are you sure you want to delete this to do? This cannot be undone.',
        dangerButton: 'Delete',
      },
      () => void this.todos.deleteTodo(this.todo().id),
    );
  }

  protected followFocus(): void {
    // Waits until the next element has the focus.
    setTimeout(() => {
      const focused = document.activeElement;
      const isHere = focused instanceof HTMLTextAreaElement && this.list().nativeElement.contains(focused);
      this.hasTaskFocus.set(isHere);
      this.isWritten.update((isWritten) => isHere && (isWritten || !this.isFading()));
    });
  }
}
