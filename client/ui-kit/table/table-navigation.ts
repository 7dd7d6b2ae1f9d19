import { TableColumn } from './table-config';

export interface CellPosition {
  readonly row: number;
  readonly column: number;
}

interface TableSize {
  readonly rows: number;
  readonly columns: number;
  /** The number of rows that fit into the view. */
  readonly page: number;
}

/** The cell that a key leads to; nothing for keys that don't move. */
export function moveByKey(
  { key, ctrlKey, metaKey }: Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey'>,
  { row, column }: CellPosition,
  { rows, columns, page }: TableSize,
): CellPosition | undefined {
  const isFar = ctrlKey || metaKey;
  const to = (row: number, column: number) => ({
    row: clamp(row, rows - 1),
    column: clamp(column, columns - 1),
  });
  switch (key) {
    case 'ArrowUp':
      return to(isFar ? 0 : row - 1, column);
    case 'ArrowDown':
      return to(isFar ? rows : row + 1, column);
    case 'ArrowLeft':
      return to(row, isFar ? 0 : column - 1);
    case 'ArrowRight':
      return to(row, isFar ? columns : column + 1);
    case 'PageUp':
      return to(row - page, column);
    case 'PageDown':
      return to(row + page, column);
    case 'Home':
      return to(isFar ? 0 : row, 0);
    case 'End':
      return to(isFar ? rows : row, columns);
    default:
      return undefined;
  }
}

/** The next cell that can be edited, as in a spreadsheet: along a row into the next one, or down a column. */
export function nextEditableCell<Row>(
  items: readonly Row[],
  columns: readonly TableColumn<Row>[],
  from: CellPosition,
  direction: 'vertical' | 'horizontal',
  reverse: boolean,
): CellPosition | undefined {
  const editable = columns.flatMap((column, index) => (column.editable && column.name ? [index] : []));
  const step = reverse ? -1 : 1;
  let place = editable.indexOf(from.column);
  let { row } = from;
  if (place < 0 || row < 0) {
    return undefined;
  }
  for (;;) {
    if (direction === 'vertical') {
      row += step;
    } else {
      place += step;
      if (place < 0 || place >= editable.length) {
        place = reverse ? editable.length - 1 : 0;
        row += step;
      }
    }
    if (row < 0 || row >= items.length) {
      return undefined;
    }
    const column = editable[place] as number;
    if (columns[column]?.editable?.canEdit?.(items[row] as Row) ?? true) {
      return { row, column };
    }
  }
}

function clamp(value: number, last: number): number {
  return Math.max(0, Math.min(value, last));
}
