import { CdkMenu, CdkMenuItem, CdkMenuItemRadio, CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, booleanAttribute, computed, input, output, viewChildren } from '@angular/core';

import { TextOf, textEnum } from '@common/protocol/text-enum';

import { ListItemComponent } from '../list-item/list-item.component';
import { joinMenu } from '../menu/join-menu';
import { SubmenuTriggerDirective } from '../menu/submenu-trigger.directive';

/** What can be done to a table in an editor. */
export const TableCommand = textEnum(
  'AddRowAbove',
  'AddRowBelow',
  'AddColumnLeft',
  'AddColumnRight',
  'AlignColumnLeft',
  'AlignColumnCenter',
  'AlignColumnRight',
  'ToggleHeaderRow',
  'DeleteRow',
  'DeleteColumn',
  'DeleteTable',
);
export type TableCommand = TextOf<typeof TableCommand>;

export type ColumnAlignment = 'left' | 'center' | 'right';

interface Entry {
  /** Missing for the entry that opens the alignments. */
  readonly command?: TableCommand;
  readonly label: string;
  readonly id: TableEntry;
}

export type TableEntry =
  | 'add-row-above'
  | 'add-row-below'
  | 'add-column-left'
  | 'add-column-right'
  | 'align-column'
  | 'toggle-header-row'
  | 'delete-row'
  | 'delete-column'
  | 'delete-table';

const ENTRIES: readonly Entry[] = [
  { command: 'AddRowAbove', label: 'Add row above', id: 'add-row-above' },
  { command: 'AddRowBelow', label: 'Add row below', id: 'add-row-below' },
  { command: 'AddColumnLeft', label: 'Add column left', id: 'add-column-left' },
  { command: 'AddColumnRight', label: 'Add column right', id: 'add-column-right' },
  { label: 'Align column', id: 'align-column' },
  { command: 'ToggleHeaderRow', label: 'Toggle header row', id: 'toggle-header-row' },
  { command: 'DeleteRow', label: 'Delete row', id: 'delete-row' },
  { command: 'DeleteColumn', label: 'Delete column', id: 'delete-column' },
  { command: 'DeleteTable', label: 'Delete table', id: 'delete-table' },
];
const ALIGNMENTS = [
  { command: 'AlignColumnLeft', label: 'Align left', alignment: 'left' },
  { command: 'AlignColumnCenter', label: 'Align center', alignment: 'center' },
  { command: 'AlignColumnRight', label: 'Align right', alignment: 'right' },
] as const;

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
      @for (entry of entries(); track entry.id) {
        @if (entry.command; as command) {
          <li
            cdkMenuItem
            [attr.data-pw]="'ctx-table-' + entry.id"
            (cdkMenuItemTriggered)="tableCommand.emit(command)"
          >
            {{ entry.label }}
          </li>
        } @else {
          <li cdkMenuItem [attr.data-pw]="'ctx-table-' + entry.id" [cdkMenuTriggerFor]="alignments">
            {{ entry.label }}
          </li>
        }
      }
    }
    <ng-template #alignments>
      <menu cdkMenu class="vyn-menu" aria-label="Align column">
        @for (entry of aligning; track entry.alignment) {
          <li
            cdkMenuItemRadio
            [attr.data-pw]="'ctx-table-align-column-' + entry.alignment"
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
  /** The alignment of the column that holds the caret. */
  readonly columnAlignment = input<ColumnAlignment | null>(null);
  /** Only these entries are shown; all of them by default. */
  readonly only = input<readonly TableEntry[]>();
  readonly tableCommand = output<TableCommand>();

  protected readonly entries = computed(() => {
    const only = this.only();
    return only ? ENTRIES.filter(({ id }) => only.includes(id)) : ENTRIES;
  });
  protected readonly aligning = ALIGNMENTS;

  private readonly items = viewChildren(CdkMenuItem);

  constructor() {
    joinMenu(this.items);
  }
}
