import { Component, computed, input, linkedSignal, output } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ButtonComponent } from '../button/button.component';
import { Icon } from '../icons/icon';
import { TableSelectionAction, valueFor } from './table-config';

/** How many rows are selected, and what can be done with all of them. */
@Component({
  selector: 'vyn-table-toolbar',
  imports: [ButtonComponent, MatTooltip],
  template: `
    <span class="count" role="status">{{ label() }}</span>
    @for (button of buttons(); track button.action.name) {
      <button
        class="vyn-button small-button"
        [class.vyn-tertiary]="button.action.iconOnly"
        [class.vyn-muted]="!button.action.iconOnly"
        [icon]="button.icon"
        [attr.aria-label]="button.action.iconOnly ? button.label : null"
        [attr.aria-disabled]="button.isDisabled || null"
        [matTooltip]="button.tooltip"
        (click)="button.isDisabled || triggered.emit(button.action.name)"
      >
        {{ button.action.iconOnly ? '' : button.label }}
      </button>
    }
  `,
  styleUrl: './table-toolbar.component.scss',
})
export class TableToolbarComponent<Row> {
  readonly rows = input.required<readonly Row[]>();
  readonly actions = input.required<readonly TableSelectionAction<Row>[]>();
  readonly itemLabel = input<{ readonly singular: string; readonly plural: string }>();

  readonly triggered = output<string>();

  /** Keeps its last number while the toolbar fades away. */
  private readonly count = linkedSignal<number, number>({
    source: () => this.rows().length,
    computation: (count, before) => count || (before?.value ?? 0),
  });
  protected readonly label = computed(() => {
    const { singular, plural } = this.itemLabel() ?? { singular: 'item', plural: 'items' };
    return `${this.count()} ${this.count() === 1 ? singular : plural} selected`;
  });

  protected readonly buttons = computed(() => {
    const rows = this.rows();
    return this.actions()
      .filter((action) => valueFor<readonly Row[], boolean>(action.isVisible ?? true, rows))
      .map((action) => {
        const label = valueFor(action.label, rows);
        const isDisabled = valueFor<readonly Row[], boolean>(action.disabled ?? false, rows);
        const reason = isDisabled ? valueFor(action.disabledTooltip ?? '', rows) : '';
        const tooltip = reason || (action.iconOnly ? label : '');
        return {
          action,
          label,
          isDisabled,
          tooltip,
          icon: valueFor<readonly Row[], Icon | ''>(action.icon ?? '', rows),
        };
      });
  });
}
