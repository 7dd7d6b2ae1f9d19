import { CdkMenu, CdkMenuItem, CdkMenuItemRadio, CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, booleanAttribute, input, output, viewChildren } from '@angular/core';

import { ListItemComponent } from '../list-item/list-item.component';
import { joinMenu } from '../menu/join-menu';
import { SubmenuTriggerDirective } from '../menu/submenu-trigger.directive';

/** What can be done to a table in an editor. */
export const TableCommand = {
  AddRowAbove: 'AddRowAbove',
  AddRowBelow: 'AddRowBelow',
  AddColumnLeft: 'AddColumnLeft',
  AddColumnRight: 'AddColumnRight',
  AlignColumnLeft: 'AlignColumnLeft',
  AlignColumnCenter: 'AlignColumnCenter',
  AlignColumnRight: 'AlignColumnRight',
  ToggleHeaderRow: 'ToggleHeaderRow',
  DeleteRow: 'DeleteRow',
  DeleteColumn: 'DeleteColumn',
  DeleteTable: 'DeleteTable',
} as const;
export type TableCommand = (typeof TableCommand)[keyof typeof TableCommand];

export type ColumnAlignment = 'left' | 'center' | 'right';

interface Entry {
  readonly command: TableCommand;
  readonly label: string;
  readonly id: string;
}

const ADDING: readonly Entry[] = [
  { command: 'AddRowAbove', label: 'Add row above', id: 'add-row-above' },
  { command: 'AddRowBelow', label: 'Add row below', id: 'add-row-below' },
  { command: 'AddColumnLeft', label: 'Add column left', id: 'add-column-left' },
  { command: 'AddColumnRight', label: 'Add column right', id: 'add-column-right' },
];
const ALIGNING: readonly (Entry & { readonly alignment: ColumnAlignment })[] = [
  { command: 'AlignColumnLeft', label: 'Align left', id: 'align-column-left', alignment: 'left' },
  { command: 'AlignColumnCenter', label: 'Align center', id: 'align-column-center', alignment: 'center' },
  { command: 'AlignColumnRight', label: 'Align right', id: 'align-column-right', alignment: 'right' },
];
const CHANGING: readonly Entry[] = [
  { command: 'ToggleHeaderRow', label: 'Toggle header row', id: 'toggle-header-row' },
  { command: 'DeleteRow', label: 'Delete row', id: 'delete-row' },
  { command: 'DeleteColumn', label: 'Delete column', id: 'delete-column' },
  { command: 'DeleteTable', label: 'Delete table', id: 'delete-table' },
];

/** The entries for a table that is being written, within a menu. */
@Component({
  selector: 'halvio-table-context-items',
  imports: [
    CdkMenu,
    CdkMenuItem,
    CdkMenuItemRadio,
    CdkMenuTrigger,
    ListItemComponent,
    SubmenuTriggerDirective,
  ],
  template: `
    @if (inTable()) {
      @for (entry of adding; track entry.id) {
        <li
          cdkMenuItem
          [attr.data-pw]="'ctx-table-' + entry.id"
          (cdkMenuItemTriggered)="tableCommand.emit(entry.command)"
        >
          {{ entry.label }}
        </li>
      }
      <li cdkMenuItem data-pw="ctx-table-align-column" [cdkMenuTriggerFor]="alignments">Align column</li>
      @for (entry of changing; track entry.id) {
        <li
          cdkMenuItem
          [attr.data-pw]="'ctx-table-' + entry.id"
          (cdkMenuItemTriggered)="tableCommand.emit(entry.command)"
        >
          {{ entry.label }}
        </li>
      }
      <hr />
    }
    <ng-template #alignments>
      <menu cdkMenu class="vyn-menu">
        @for (entry of aligning; track entry.id) {
          <li
            cdkMenuItemRadio
            [attr.data-pw]="'ctx-table-' + entry.id"
            [cdkMenuItemChecked]="entry.alignment === (columnAlignment() ?? 'left')"
            (cdkMenuItemTriggered)="tableCommand.emit(entry.command)"
          >
            {{ entry.label }}
          </li>
        }
      </menu>
    </ng-template>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class TableContextItemsComponent {
  readonly inTable = input(false, { transform: booleanAttribute });
  /** Of the column that holds the caret. */
  readonly columnAlignment = input<ColumnAlignment | null>(null);
  readonly tableCommand = output<TableCommand>();

  protected readonly adding = ADDING;
  protected readonly aligning = ALIGNING;
  protected readonly changing = CHANGING;

  private readonly items = viewChildren(CdkMenuItem);

  constructor() {
    joinMenu(this.items);
  }
}
