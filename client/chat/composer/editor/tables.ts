import { ChainedCommands, Editor } from '@tiptap/core';
import { closeHistory } from '@tiptap/pm/history';
import { Node } from '@tiptap/pm/model';
import { TextSelection } from '@tiptap/pm/state';
import { TableMap, cellAround, isInTable, selectedRect } from '@tiptap/pm/tables';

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
  return { columnAlignment: alignmentOf(table, left) };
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

/** Works at the caret, or at the given cell, which gets the caret then. Does nothing outside a table. */
export function applyTableCommand(editor: Editor, command: TableCommand, cell?: Element): void {
  if (cell) {
    selectCell(editor, cell);
  }
  if (isInTable(editor.state)) {
    asStep(editor, (chain) => COMMANDS[command](chain, editor));
  }
}

/** Adds a table at the caret, but not inside another table or a block of code. */
export function insertTable(editor: Editor): void {
  if (!isInTable(editor.state) && !editor.isActive('codeBlock')) {
    asStep(editor, (chain) => chain.insertTable({ rows: 3, cols: 3, withHeaderRow: true }));
  }
}

const tablesFound = new WeakMap<Node, boolean>();

/** The answer is kept for each document, because every move of the pointer asks for it. */
export function containsTable(doc: Node): boolean {
  let isFound = tablesFound.get(doc);
  if (isFound === undefined) {
    isFound = false;
    doc.descendants((node) => {
      isFound ||= node.type.name === 'table';
      return !isFound && !node.isTextblock;
    });
    tablesFound.set(doc, isFound);
  }
  return isFound;
}

function selectCell({ view, state }: Editor, cell: Element): void {
  if (view.dom.contains(cell)) {
    const place = state.doc.resolve(view.posAtDOM(cell, 0));
    view.dispatch(state.tr.setSelection(TextSelection.near(place)));
  }
}

/** The alignment of the column that a cell stands in. */
export function columnAlignmentAt({ view, state }: Editor, cell: Element): ColumnAlignment | null {
  const position = view.dom.contains(cell) ? view.posAtDOM(cell, 0) : 0;
  const found = cellAround(state.doc.resolve(position));
  const column = found && TableMap.get(found.node(-1)).colCount(found.pos - found.start(-1));
  return found && column !== null ? alignmentOf(found.node(-1), column) : null;
}

const alignmentOf = (table: Node, column: number) =>
  (columnAlignments(table)[column] ?? null) as ColumnAlignment | null;

/** Each use of a command is a step of its own for undo, however quickly they follow each other. */
function asStep(editor: Editor, add: (chain: ChainedCommands) => ChainedCommands): void {
  const start = editor
    .chain()
    .focus()
    .command(({ tr }) => !!closeHistory(tr));
  add(start).run();
  editor.view.dispatch(closeHistory(editor.state.tr));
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
