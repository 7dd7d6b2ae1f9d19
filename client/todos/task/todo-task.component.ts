import {
  CdkContextMenuTrigger,
  CdkMenu,
  CdkMenuItem,
  CdkMenuItemRadio,
  CdkMenuTrigger,
} from '@angular/cdk/menu';
import {
  Component,
  DestroyRef,
  ElementRef,
  computed,
  effect,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';

import { DateUtils } from '@client/core/dates/date-utils';
import { TodayClock } from '@client/core/dates/today-clock';
import { EventUtils } from '@client/core/utils/event-utils';
import {
  Grab,
  IconComponent,
  Overflow,
  PriorityHigh_Fill,
  PriorityLow_Fill,
  PriorityMedium_Fill,
} from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { IsolateMenuStacksDirective } from '@client/ui-kit/menu/isolate-menu-stacks.directive';
import { MenuAimDirective } from '@client/ui-kit/menu/menu-aim.directive';
import { MenuFocusDirective } from '@client/ui-kit/menu/menu-focus.directive';
import { SubmenuTriggerDirective } from '@client/ui-kit/menu/submenu-trigger.directive';
import { TodoPriority, TodoTask } from '@common/protocol/todo-records';

import { getTodoDueState } from '../due/due-state';
import { GripDirective } from '../panel/grip.directive';
import { TodosFacade } from '../state/todos.facade';
import { UnsavedTexts } from '../state/unsaved-texts';
import { DueDateMenuComponent } from './due-date-menu.component';

const PRIORITY_ICONS = {
  Low: PriorityLow_Fill,
  Medium: PriorityMedium_Fill,
  High: PriorityHigh_Fill,
};

/** One task of a to-do: a tick, its text, when it is due and how much it matters. */
@Component({
  selector: 'halvio-todo-task',
  imports: [
    CdkContextMenuTrigger,
    CdkMenu,
    CdkMenuItem,
    CdkMenuItemRadio,
    CdkMenuTrigger,
    DueDateMenuComponent,
    GripDirective,
    IconComponent,
    IsolateMenuStacksDirective,
    ListItemComponent,
    MenuAimDirective,
    MenuFocusDirective,
    SubmenuTriggerDirective,
  ],
  templateUrl: './todo-task.component.html',
  styleUrl: './todo-task.component.scss',
  host: { '[class.done]': 'isComplete()' },
})
export class TodoTaskComponent {
  readonly task = input.required<TodoTask>();
  readonly showDragHandle = input(true);
  /** Emitted when the person wants to write another task right after this one. */
  readonly addTaskAfter = output();

  private readonly todos = inject(TodosFacade);
  private readonly unsaved = inject(UnsavedTexts);
  private readonly clock = inject(TodayClock);
  private readonly editor = viewChild.required<ElementRef<HTMLTextAreaElement>>('editor');

  protected readonly icons = { Grab, Overflow };
  protected readonly priorities = Object.values(TodoPriority);
  protected readonly isComplete = computed(() => this.task().completedDateTime !== undefined);
  protected readonly priorityIcon = computed(() => {
    const { priority } = this.task();
    return priority && PRIORITY_ICONS[priority];
  });
  protected readonly due = computed(() => {
    this.clock.today();
    this.clock.duenessTick();
    const task = this.task();
    const now = new Date();
    return task.dueDateTime
      ? {
          text: DateUtils.formatRelativeDueDate(
            new Date(task.dueDateTime),
            now,
            task.dueDateIncludesTime ?? true,
          ),
          state: getTodoDueState(task, now),
        }
      : undefined;
  });

  private readonly key = computed(() => this.todos.trackKey(this.task().id));
  protected readonly unsavedText = computed(() => this.unsaved.editOf(this.key()));
  private lastSent = '';

  constructor() {
    let shown = '';
    effect(() => {
      const text = this.unsavedText() ?? this.task().text;
      const field = this.editor().nativeElement;
      // A change from another window must not take away what was typed.
      if (field.value === shown) {
        field.value = text;
      }
      shown = text;
    });
    // The task may go on in another to-do.
    inject(DestroyRef).onDestroy(() => this.leave());
  }

  protected onKeydown(event: KeyboardEvent): void {
    const field = this.editor().nativeElement;
    if (EventUtils.isComposing(event)) {
      return;
    }
    if (event.key === 'Enter') {
      event.preventDefault();
      if (!event.shiftKey) {
        // Leaving the field saves the text, also one that couldn't be saved before.
        this.unsaved.dropEdit(this.key());
        field.blur();
      } else if (field.selectionStart === field.value.length) {
        this.addTaskAfter.emit();
      }
    } else if (event.key === 'Escape') {
      EventUtils.preventBubble(event);
      this.unsaved.dropEdit(this.key());
      field.value = this.task().text;
      field.blur();
    }
  }

  protected leave(): void {
    if (this.editor().nativeElement.value !== this.unsavedText()) {
      this.commitText();
    }
  }

  protected commitText(): void {
    const { text } = this.task();
    const field = this.editor().nativeElement;
    const typed = field.value.trim();
    this.unsaved.dropEdit(this.key());
    field.value = typed || text;
    if (typed && typed !== text) {
      void this.save(typed);
    }
  }

  /** Saves the text. If that fails, it stays in the field, unless something newer was typed meanwhile. */
  private async save(text: string): Promise<void> {
    const { id, todoId } = this.task();
    const key = this.key();
    this.lastSent = text;
    const isSaved = await this.todos.updateTaskText(todoId, id, text);
    if (!isSaved && this.lastSent === text) {
      this.unsaved.keepEdit(key, text);
    }
  }

  protected toggleComplete(): void {
    const { id, todoId } = this.task();
    void this.todos.toggleTaskComplete(todoId, id);
  }

  protected setPriority(priority: TodoPriority | null): void {
    const { id, todoId } = this.task();
    void this.todos.setTaskPriority(todoId, id, priority);
  }

  protected clearDueDate(): void {
    const { id, todoId } = this.task();
    void this.todos.setTaskDueDate(todoId, id, null, false);
  }

  protected delete(): void {
    const { id, todoId } = this.task();
    void this.todos.deleteTask(todoId, id);
  }
}
