import { CdkDrag, CdkDragDrop, CdkDragHandle, CdkDropList, moveItemInArray } from '@angular/cdk/drag-drop';
import { CdkContextMenuTrigger, CdkMenu, CdkMenuItem } from '@angular/cdk/menu';
import {
  ApplicationRef,
  Component,
  ElementRef,
  computed,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { Todo, TodoTask, TodoType } from '@client/core/records/todo-records';
import { EventUtils } from '@client/core/utils/event-utils';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { MenuFocus } from '@client/ui-kit/menu/menu-focus.service';
import { CollapseComponent } from '@client/ui-kit/motion/collapse.component';

import { DropZoneDirective } from '../panel/drop-zones';
import { TodosFacade } from '../state/todos.facade';
import { TodoTaskComponent } from '../task/todo-task.component';
import { nextDraftDisplayOrder } from './draft-order';
import { JumpToTodoTarget } from './jump-to-todo-target';
import { TodoSourceComponent } from './todo-source.component';
import { TodoTarget } from './todo-target';

/** A to-do: its tasks, the line in which further ones are written, and where it came from. */
@Component({
  selector: 'halvio-todo-card',
  imports: [
    CdkContextMenuTrigger,
    CdkDrag,
    CdkDragHandle,
    CdkDropList,
    CdkMenu,
    CdkMenuItem,
    CollapseComponent,
    DropZoneDirective,
    FocusOnShowDirective,
    ListItemComponent,
    MatTooltip,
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
  private readonly dialogs = inject(DialogService);
  private readonly app = inject(ApplicationRef);
  protected readonly jumps = inject(JumpToTodoTarget);
  protected readonly menuFocus = inject(MenuFocus);
  private readonly list = viewChild.required<unknown, ElementRef<HTMLElement>>('list', { read: ElementRef });
  private readonly draftField = viewChild<ElementRef<HTMLTextAreaElement>>('draft');

  protected readonly target = new TodoTarget(this.todo);
  /** A new task keeps its row, and with it the focus, when the service gives it its id. */
  protected readonly trackKey = this.todos.trackKey;
  protected readonly isFading = computed(() => this.todos.fadingTodoIds().has(this.todo().id));
  protected readonly canDragTasks = computed(() => !this.todo().isComplete);
  protected readonly isMessage = computed(() => this.todo().type === TodoType.Message);

  /** The task after which a new one is being written. */
  protected readonly draftTaskAfterIndex = signal<number | undefined>(undefined);
  /** What the field begins with: texts whose tasks couldn't be made, a line for each. */
  protected readonly draftText = signal('');
  protected readonly hasTaskFocus = signal(false);
  private repositioningDraft = false;
  private lastDraftDisplayOrder: number | undefined;

  protected handleAddTaskAfter(index: number): void {
    this.lastDraftDisplayOrder = undefined;
    this.moveDraft(index);
  }

  protected handleAddTaskAtEnd(): void {
    const last = this.todo().tasks.length - 1;
    if (this.draftTaskAfterIndex() !== undefined) {
      this.commitAndReopenDraft();
    } else if (last >= 0) {
      this.handleAddTaskAfter(last);
    }
  }

  protected onDraftKeydown(event: KeyboardEvent): void {
    if (EventUtils.isComposing(event) || !['Enter', 'Escape', 'Tab'].includes(event.key)) {
      return;
    }
    EventUtils.preventBubble(event);
    if (event.key === 'Enter' && event.shiftKey) {
      this.commitAndReopenDraft();
      return;
    }
    if (event.key !== 'Escape') {
      this.commitDraftText();
    }
    this.closeDraft();
  }

  protected onDraftBlur(): void {
    if (!this.repositioningDraft && this.draftTaskAfterIndex() !== undefined) {
      this.commitDraftText();
      this.closeDraft();
    }
  }

  /** Whether there was something to write. */
  private commitDraftText(): boolean {
    const field = this.draftField()?.nativeElement;
    const index = this.draftTaskAfterIndex();
    const text = field?.value.trim();
    if (!field || !text || index === undefined) {
      return false;
    }
    field.value = '';
    const { id, tasks } = this.todo();
    const displayOrder = nextDraftDisplayOrder(tasks, index, this.lastDraftDisplayOrder);
    this.lastDraftDisplayOrder = displayOrder;
    void this.todos.createTask(id, { text, displayOrder }).then((taskId) => taskId ?? this.giveBack(text));
    return true;
  }

  /** A text that couldn't be saved stands in the field again. */
  private giveBack(text: string): void {
    const field = this.draftField()?.nativeElement;
    if (field) {
      field.value = [text, field.value].filter(Boolean).join(' ');
    } else {
      this.draftText.update((others) => [others, text].filter(Boolean).join(' '));
      this.draftTaskAfterIndex.set(this.todo().tasks.length - 1);
    }
  }

  private commitAndReopenDraft(): void {
    const index = this.draftTaskAfterIndex();
    if (index !== undefined && this.commitDraftText()) {
      this.moveDraft(index + 1);
    }
  }

  private moveDraft(index: number): void {
    // The field that disappears loses the focus, which must not save anything.
    this.repositioningDraft = true;
    this.draftTaskAfterIndex.set(index);
    // The next letter is meant for the new field already.
    this.app.tick();
    this.repositioningDraft = false;
  }

  private closeDraft(): void {
    this.lastDraftDisplayOrder = undefined;
    this.draftText.set('');
    this.draftTaskAfterIndex.set(undefined);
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
    // By then the next element has the focus.
    setTimeout(() => {
      const focused = document.activeElement;
      this.hasTaskFocus.set(
        focused instanceof HTMLTextAreaElement && this.list().nativeElement.contains(focused),
      );
    });
  }
}
