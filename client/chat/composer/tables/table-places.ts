import type { ColumnAlignment } from '@client/ui-kit/context-menu/table-context-items.component';

/** Where a handle stands, in pixels, and the cell in which its commands work. */
export interface Place {
  readonly top: number;
  readonly left: number;
  readonly cell: HTMLTableCellElement | undefined;
}

/** The handles of the table under the pointer. */
export interface TablePlaces {
  readonly element: HTMLElement;
  /** The cell under the pointer. */
  readonly cell: HTMLTableCellElement | undefined;
  /** The handle that deletes the table, at its upper right corner. */
  readonly table: Place;
  /** The place beside the row whose first cell is under the pointer. */
  readonly row?: Place;
  readonly isFirstRow: boolean;
  /** The place above the column whose first cell is under the pointer. */
  readonly column?: Place;
  readonly columnAlignment: ColumnAlignment | null;
}

const SIZE = 18;
/** How far a handle reaches over the edge of its table. */
const OVERLAP = 3;
const CORNER_OVERLAP = 8;

/** Places the handles relative to `origin`. */
export function placesAt(
  element: HTMLElement,
  cell: HTMLTableCellElement | undefined,
  origin: DOMRect,
  columnAlignment: ColumnAlignment | null,
): TablePlaces {
  const table = element.getBoundingClientRect();
  const [top, left] = [table.top - origin.top, table.left - origin.left];
  const places = {
    element,
    cell,
    columnAlignment,
    isFirstRow: false,
    table: {
      // The beginning of a long table may be scrolled away, but not its handle.
      top: Math.max(0, top - SIZE + CORNER_OVERLAP),
      left: table.right - origin.left - CORNER_OVERLAP,
      cell: element.querySelector<HTMLTableCellElement>('th, td') ?? undefined,
    },
  };
  const row = cell?.closest('tr');
  if (!cell || !row) {
    return places;
  }
  const box = cell.getBoundingClientRect();
  const isFirstRow = row === element.querySelector('tr');
  return {
    ...places,
    isFirstRow,
    ...(cell === row.cells[0] && {
      row: {
        top: box.top - origin.top + box.height / 2 - SIZE / 2,
        left: left - SIZE + OVERLAP,
        cell,
      },
    }),
    ...(isFirstRow && {
      column: {
        top: top - SIZE + OVERLAP,
        left: box.left - origin.left + box.width / 2 - SIZE / 2,
        cell,
      },
    }),
  };
}
