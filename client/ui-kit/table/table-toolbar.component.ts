import { Component, computed, input, linkedSignal, output } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ButtonComponent } from '../button/button.component';
import { Icon } from '../icons/icon';
import { TooltipIfClippedDirective } from '../list-item/tooltip-if-clipped.directive';
import { TableSelectionAction, valueFor } from './table-config';

/** How many rows are selected, and what can be done with all of them. */
@Component({
  selector: 'vyn-table-toolbar',
  imports: [ButtonComponent, MatTooltip, TooltipIfClippedDirective],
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
        (click)="press(button)"
      >
        @if (!button.action.iconOnly) {
          <span
            class="label"
            matTooltip
            vynTooltipIfClipped
            [tooltip]="button.isDisabled ? '' : button.label"
            >{{ button.label }}</span
          >
        }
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

  /** Keeps the last selection, so that the text doesn't change while the toolbar fades out. */
  private readonly lastRows = linkedSignal<readonly Row[], readonly Row[]>({
    source: this.rows,
    computation: (rows, before) => (rows.length ? rows : (before?.value ?? [])),
  });
  protected readonly label = computed(() => {
    const { singular, plural } = this.itemLabel() ?? { singular: 'item', plural: 'items' };
    const count = this.lastRows().length;
    return `${count} ${count === 1 ? singular : plural} selected`;
  });

  protected readonly buttons = computed(() => {
    const rows = this.lastRows();
    // Labels and conditions of actions are never called with an empty selection.
    const actions = rows.length ? this.actions() : [];
    return actions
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

  protected press({ action, isDisabled }: { action: TableSelectionAction<Row>; isDisabled: boolean }): void {
    if (!isDisabled && this.rows().length) {
      this.triggered.emit(action.name);
    }
  }
}
