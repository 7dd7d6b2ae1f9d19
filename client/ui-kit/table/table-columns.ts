import { TableConfig } from './table-config';

const SELECT_WIDTH = '38px';
const ACTIONS_WIDTH = '46px';
/** Below this width text can't be read, so the table scrolls sideways. */
const MINIMUM_WIDTH = '120px';

export function isActionsColumn(column: { readonly actions?: readonly unknown[] }): boolean {
  return !!column.actions?.length;
}

interface TableWidths {
  /** The grid tracks that the heading and all rows use. */
  readonly tracks: string;
  readonly minimum: string;
}

/** The widths of the columns. Percentages apply to the room that fixed columns leave. */
export function columnWidths<Row>({ columns, selectable }: TableConfig<Row>): TableWidths {
  const shares = columns.map(({ width }) => (width?.endsWith('%') ? parseFloat(width) : 0));
  const open = columns.filter((column) => !column.width && !isActionsColumn(column)).length;
  const rest = 100 - shares.reduce((sum, share) => sum + share, 0);
  const restShare = Math.max(rest / (open || 1), 10);

  const widths = columns.map((column, index) => {
    const fixed = isActionsColumn(column) ? ACTIONS_WIDTH : !shares[index] && column.width;
    const minimum = column.minWidth ?? MINIMUM_WIDTH;
    return fixed
      ? { track: fixed, minimum: fixed }
      : { track: `minmax(${minimum}, ${shares[index] || restShare}fr)`, minimum };
  });
  if (selectable) {
    widths.unshift({ track: SELECT_WIDTH, minimum: SELECT_WIDTH });
  }
  return {
    tracks: widths.map(({ track }) => track).join(' '),
    minimum: `calc(${widths.map(({ minimum }) => minimum).join(' + ')})`,
  };
}
