import { Node } from '@tiptap/pm/model';
import { TableMap } from '@tiptap/pm/tables';

interface PlacedCell {
  readonly cell: Node;
  /** The cell's position inside the table. */
  readonly position: number;
  readonly row: number;
  readonly column: number;
}

/** The cells of a table with their places. A merged cell stands in the first of the places that it covers. */
export function placedCells(table: Node): PlacedCell[] {
  const { map, width } = TableMap.get(table);
  return map.flatMap((position, index) => {
    const column = index % width;
    const isCovered = (column > 0 && map[index - 1] === position) || map[index - width] === position;
    // Where a row is too short, the position is 0.
    const cell = isCovered || position === 0 ? null : table.nodeAt(position);
    return cell ? { cell, position, row: Math.floor(index / width), column } : [];
  });
}
