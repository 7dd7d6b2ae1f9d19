import {
  CdkContextMenuTrigger,
  CdkMenu,
  CdkMenuItem,
  CdkMenuItemRadio,
  CdkMenuTrigger,
} from '@angular/cdk/menu';
import { Component, ElementRef, computed, effect, inject, input, output, viewChild } from '@angular/core';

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

const TICK = 'halvio-todo-task input';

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
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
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
      // Leaves a field with the focus alone: a change from another window must not take away what is being typed.
      if (field.value === shown || field !== field.ownerDocument.activeElement) {
        field.value = text;
      }
      shown = text;
    });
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

  protected commitText(): void {
    const { text } = this.task();
    const typed = this.editor().nativeElement.value.trim();
    this.unsaved.dropEdit(this.key());
    if (typed && typed !== text) {
      void this.save(typed);
    } else {
      this.editor().nativeElement.value = text;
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
    const ticks = [...(this.host.closest('halvio-todo-list')?.querySelectorAll<HTMLElement>(TICK) ?? [])];
    const index = ticks.findIndex((tick) => this.host.contains(tick));
    const neighbour = ticks[index + 1] ?? ticks[index - 1];
    // Waits until the closing menu has given the focus to its button, which disappears with the row.
    queueMicrotask(() => neighbour?.focus());
    void this.todos.deleteTask(todoId, id);
  }
}
