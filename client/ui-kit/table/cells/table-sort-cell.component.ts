import { Component, computed, input, output } from '@angular/core';

import { EventUtils } from '@client/core/utils/event-utils';

import { Chevron_Down } from '../../icons/generated/Chevron_Down';
import { IconComponent } from '../../icons/icon.component';
import { TableSort } from '../table-config';

/**
 * A heading that sorts by its column. It only emits the request; the owner sorts the rows and sets the order.
 */
@Component({
  selector: '[vynTableSortCell]',
  imports: [IconComponent],
  template: `
    <button type="button" (click)="ask($event)">
      <span class="label"><ng-content /></span>
      <vyn-icon class="x-small-icon" [icon]="icons.Chevron_Down" />
    </button>
  `,
  styleUrl: './table-sort-cell.component.scss',
  host: {
    '[class.active]': 'isActive()',
    '[class.ascending]': 'direction() === "ascending"',
    '[attr.aria-sort]': 'direction()',
  },
})
export class TableSortCellComponent {
  readonly tableSort = input.required<TableSort>();
  readonly sortProperty = input.required<string>();
  readonly sort = output<TableSort>();

  protected readonly icons = { Chevron_Down };
  protected readonly isActive = computed(() => this.tableSort().sortProperty === this.sortProperty());
  protected readonly direction = computed(() => {
    if (!this.isActive()) {
      return 'none';
    }
    return this.tableSort().sortDirection === 'asc' ? 'ascending' : 'descending';
  });

  protected ask(event: Event): void {
    EventUtils.preventBubble(event);
    const sortDirection = this.direction() === 'ascending' ? 'desc' : 'asc';
    this.sort.emit({ sortProperty: this.sortProperty(), sortDirection });
  }
}
