import { CdkMenu, CdkMenuTrigger, MENU_TRIGGER } from '@angular/cdk/menu';
import { ConnectionPositionPair, FlexibleConnectedPositionStrategy, OverlayRef } from '@angular/cdk/overlay';
import { Component, DestroyRef, OnInit, effect, inject, input, signal } from '@angular/core';

import { DateUtils, TimeOfDay } from '@client/core/dates/date-utils';
import { DateTimePickerCardComponent } from '@client/ui-kit/date-time/date-time-picker-card.component';
import { TodoTask } from '@common/protocol/todo-records';

import { TodosFacade } from '../state/todos.facade';
import { DueDate, dueDateOf, isSameDueDate } from './due-date';

/** The menu in which a task gets its due date. It saves when it closes, by whatever means. */
@Component({
  selector: 'halvio-due-date-menu',
  imports: [CdkMenu, DateTimePickerCardComponent],
  template: `
    <menu cdkMenu class="vyn-menu" aria-label="Due date" animate.enter="menu-enter">
      <vyn-date-time-picker-card
        filterType="past"
        [(date)]="date"
        [(time)]="time"
        (sizeChanged)="stayInWindow()"
      />
    </menu>
  `,
  styles: `
    menu {
      padding: 0;
    }
  `,
})
export class DueDateMenuComponent implements OnInit {
  readonly task = input.required<TodoTask>();

  private readonly todos = inject(TodosFacade);
  protected readonly date = signal<Date | null>(null);
  protected readonly time = signal<TimeOfDay | null>(null);

  /**
   * The date when the menu was opened. A day that was picked in another time zone reads differently here, without
   * anybody having changed it.
   */
  private opened: DueDate = {};

  private readonly overlay = overlayOf(inject(MENU_TRIGGER) as CdkMenuTrigger);
  private placed: ConnectionPositionPair | undefined;

  constructor() {
    // A time without a day means today.
    effect(() => {
      if (this.time()) {
        this.date.update((date) => date ?? new Date());
      }
    });
    const owner = inject(DestroyRef);
    owner.onDestroy(() => this.save());
    const { overlay } = this;
    if (overlay) {
      const { place } = overlay;
      const { positions } = place;
      const placing = place.positionChanges.subscribe(({ connectionPair }) => (this.placed = connectionPair));
      owner.onDestroy(() => {
        placing.unsubscribe();
        place.withPositions(positions).withLockedPosition();
      });
    }
  }

  ngOnInit(): void {
    const { dueDateTime, dueDateIncludesTime } = this.task();
    if (dueDateTime) {
      const due = new Date(dueDateTime);
      this.date.set(due);
      this.time.set(dueDateIncludesTime ? DateUtils.getTime(due) : null);
    }
    this.opened = this.picked();
  }

  /** A menu that grows stays on the side where it has opened, and moves only to stay in the window. */
  protected stayInWindow(): void {
    if (this.overlay && this.placed) {
      this.overlay.place.withPositions([this.placed]).withLockedPosition(false).withGrowAfterOpen();
      this.overlay.ref.updatePosition();
    }
  }

  private picked(): DueDate {
    return dueDateOf(this.date(), this.time());
  }

  private save(): void {
    const { id, todoId } = this.task();
    const due = this.picked();
    if (!isSameDueDate(due, this.opened)) {
      void this.todos.setTaskDueDate(todoId, id, due.dueDateTime ?? null, Boolean(due.dueDateIncludesTime));
    }
  }
}

/** The overlay that a trigger has just opened. The trigger has no public way to get it. */
function overlayOf(trigger: CdkMenuTrigger) {
  const ref = (trigger as unknown as { overlayRef: OverlayRef | null }).overlayRef;
  const place = ref?.getConfig().positionStrategy;
  return ref && place instanceof FlexibleConnectedPositionStrategy ? { ref, place } : undefined;
}
