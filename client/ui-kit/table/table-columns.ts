import { TableConfig } from './table-config';

const SELECT_WIDTH = '38px';
const ACTIONS_WIDTH = '46px';
/** A narrower text can't be read: then the table scrolls sideways. */
const MINIMUM_WIDTH = '120px';

export function isActionsColumn(column: { readonly actions?: readonly unknown[] }): boolean {
  return !!column.actions?.length;
}

/** The tracks that heading and rows share. Shares of the width become shares of what the fixed columns leave. */
export function columnTracks<Row>({ columns, selectable }: TableConfig<Row>): string {
  const shares = columns.map(({ width }) => (width?.endsWith('%') ? parseFloat(width) : 0));
  const open = columns.filter((column) => !column.width && !isActionsColumn(column)).length;
  const rest = 100 - shares.reduce((sum, share) => sum + share, 0);
  const restShare = Math.max(rest / (open || 1), 10);

  const tracks = columns.map((column, index) => {
    if (isActionsColumn(column)) {
      return ACTIONS_WIDTH;
    }
    if (column.width && !shares[index]) {
      return column.width;
    }
    return `minmax(${MINIMUM_WIDTH}, ${shares[index] || restShare}fr)`;
  });
  return [...(selectable ? [SELECT_WIDTH] : []), ...tracks].join(' ');
}
