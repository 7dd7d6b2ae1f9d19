import { CdkMenuTrigger } from '@angular/cdk/menu';
import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  ElementRef,
  TemplateRef,
  computed,
  inject,
  input,
  output,
  viewChildren,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ButtonComponent } from '../button/button.component';
import { Overflow } from '../icons/generated/Overflow';
import { TooltipIfClippedDirective } from '../list-item/tooltip-if-clipped.directive';
import { ROW_MENU_POSITIONS } from '../menu/row-menu-positions';
import { EditableCellComponent, TableCellEdit, TableCellNavigation } from './cells/editable-cell.component';
import { isActionsColumn } from './table-columns';
import { TableConfig, textOf } from './table-config';

let count = 0;

/** One row of `vyn-table`. */
@Component({
  selector: '[vynTableRow]',
  imports: [
    ButtonComponent,
    CdkMenuTrigger,
    EditableCellComponent,
    MatTooltip,
    NgTemplateOutlet,
    TooltipIfClippedDirective,
  ],
  templateUrl: './table-row.component.html',
  host: {
    role: 'row',
    class: 'table-row',
    '[class.has-click-handler]': '!!config().itemClick',
    '[class.selected]': 'isSelected()',
    '[attr.aria-selected]': 'config().selectable ? isSelected() : null',
    '(click)': 'config().itemClick?.($event, row())',
  },
})
export class TableRowComponent<Row> {
  readonly row = input.required<Row>();
  readonly key = input.required<string>();
  readonly config = input.required<TableConfig<Row>>();
  readonly isSelected = input(false);
  /** The cell that the Tab key reaches, if it is one of this row. */
  readonly tabStop = input(-1);
  readonly menu = input<TemplateRef<unknown>>();

  readonly toggled = output();
  readonly menuOpened = output();
  readonly cellSaved = output<TableCellEdit<Row>>();
  readonly tabToNextCell = output<TableCellNavigation<Row>>();

  protected readonly icons = { Overflow };
  protected readonly menuPositions = ROW_MENU_POSITIONS;
  protected readonly isActionsColumn = isActionsColumn;
  protected readonly textOf = textOf;
  /** With selectable rows, the first column holds their check boxes. */
  protected readonly firstColumn = computed(() => (this.config().selectable ? 1 : 0));

  /** Says of each of the row's controls whose it is. */
  protected readonly firstCellId = `vyn-row-${count++}`;

  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly editableCells = viewChildren<EditableCellComponent<Row>>(EditableCellComponent);

  /** Focuses a cell, and opens it if it is to be edited. */
  reach(column: number, isEdit: boolean): void {
    const cell = this.element.querySelector<HTMLElement>(`[data-cell="${column}"]`);
    cell?.focus({ preventScroll: true });
    cell?.closest('[role=gridcell]')?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    if (isEdit) {
      const { name } = this.config().columns[column - this.firstColumn()] ?? {};
      this.editableCells()
        .find((editable) => editable.columnName() === name)
        ?.enterEditMode();
    }
  }

  /** Enter on the row does the same as a click. */
  protected clickByKey(event: Event): void {
    if (event.target === event.currentTarget && this.config().itemClick) {
      event.preventDefault();
      (event.target as HTMLElement).click();
    }
  }
}
