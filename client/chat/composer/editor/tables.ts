import { ChainedCommands, Editor } from '@tiptap/core';
import { isInTable, selectedRect } from '@tiptap/pm/tables';

import type {
  ColumnAlignment,
  TableCommand,
} from '@client/ui-kit/context-menu/table-context-items.component';

import { columnAlignments } from '../../format/editor/table-alignment-sync';

/** The table that is being written. */
export interface SelectedTable {
  /** Alignment of the column that holds the caret; `null` stands for left. */
  readonly columnAlignment: ColumnAlignment | null;
}

export function selectedTable({ state }: Editor): SelectedTable | undefined {
  if (!isInTable(state)) {
    return undefined;
  }
  const { table, left } = selectedRect(state);
  return { columnAlignment: (columnAlignments(table)[left] ?? null) as ColumnAlignment | null };
}

const COMMANDS: Readonly<Record<TableCommand, (chain: ChainedCommands, editor: Editor) => ChainedCommands>> =
  {
    // Above the header the new row becomes the header, and the former one a row like the others.
    AddRowAbove: (chain, editor) =>
      editor.isActive('tableHeader')
        ? chain.toggleHeaderRow().addRowBefore().toggleHeaderRow()
        : chain.addRowBefore(),
    AddRowBelow: (chain) => chain.addRowAfter(),
    AddColumnLeft: (chain) => chain.addColumnBefore(),
    AddColumnRight: (chain) => chain.addColumnAfter(),
    AlignColumnLeft: (chain) => alignColumns(chain, null),
    AlignColumnCenter: (chain) => alignColumns(chain, 'center'),
    AlignColumnRight: (chain) => alignColumns(chain, 'right'),
    ToggleHeaderRow: (chain) => chain.toggleHeaderRow(),
    DeleteRow: (chain) => chain.deleteRow(),
    DeleteColumn: (chain) => chain.deleteColumn(),
    DeleteTable: (chain) => chain.deleteTable(),
  };

/** Does nothing outside a table. */
export function applyTableCommand(editor: Editor, command: TableCommand): void {
  if (isInTable(editor.state)) {
    COMMANDS[command](editor.chain().focus(), editor).run();
  }
}

function alignColumns(chain: ChainedCommands, align: ColumnAlignment | null): ChainedCommands {
  return chain.command(({ state, tr }) => {
    const { left, right, map, table, tableStart } = selectedRect(state);
    for (const position of map.cellsInRect({ left, right, top: 0, bottom: map.height })) {
      tr.setNodeMarkup(tableStart + position, undefined, { ...table.nodeAt(position)?.attrs, align });
    }
    return true;
  });
}
