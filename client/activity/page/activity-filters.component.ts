import { Component, computed, input, output } from '@angular/core';

import { ActivitySummary } from '@common/protocol/activity-records';

import { ACTIVITY_FILTERS, ActivityFilter, unreadCountOf } from '../feed/activity-filter';

/** Chooses which entries show, and tells how many of each kind are unread. */
@Component({
  selector: 'halvio-activity-filters',
  template: `
    @for (chip of chips(); track chip.key) {
      <button
        [attr.aria-label]="chip.count ? chip.key + ', ' + chip.count + ' unread' : chip.key"
        [attr.aria-pressed]="chip.key === filter()"
        (click)="select(chip.key)"
      >
        {{ chip.key }}
        @if (chip.count) {
          <span aria-hidden="true">{{ chip.count }}</span>
        }
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex: none;
      flex-wrap: wrap;
      gap: 6px;
      padding: 0 20px 12px;
    }

    button {
      display: flex;
      gap: 6px;
      align-items: center;
      height: 28px;
      padding: 0 10px;
      border: 1px solid var(--color-border-secondary);
      border-radius: 14px;
      background: none;
      color: var(--color-text-secondary);
      font: var(--type-label);

      &:hover {
        background: var(--color-surface-hover);
      }

      &[aria-pressed='true'] {
        border-color: transparent;
        background: var(--color-surface-selected);
        color: var(--color-text-primary);
      }
    }

    span {
      font-variant-numeric: tabular-nums;
    }
  `,
  host: { role: 'group', 'aria-label': 'Filter activity' },
})
export class ActivityFiltersComponent {
  readonly filter = input.required<ActivityFilter>();
  readonly summary = input<ActivitySummary | null>(null);
  readonly filterChange = output<ActivityFilter>();

  protected readonly chips = computed(() =>
    ACTIVITY_FILTERS.map((key) => ({ key, count: unreadCountOf(key, this.summary()) })),
  );

  protected select(key: ActivityFilter): void {
    if (key !== this.filter()) {
      this.filterChange.emit(key);
    }
  }
}
