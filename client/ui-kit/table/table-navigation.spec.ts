import { columnWidths } from './table-columns';
import { TableColumn } from './table-config';
import { moveByKey, nextEditableCell } from './table-navigation';

describe('nextEditableCell', () => {
  const isOpen = { canEdit: (row: string) => row !== 'locked' };
  const columns: TableColumn<string>[] = [
    { name: 'a', editable: {} },
    { name: 'b' },
    { name: 'c', editable: isOpen },
  ];
  const rows = ['first', 'locked', 'last'];

  it.each([
    ['Tab to the next column', [0, 0], 'horizontal', false, [0, 2]],
    ['Tab into the next row', [0, 2], 'horizontal', false, [1, 0]],
    ['Tab past a locked cell', [1, 0], 'horizontal', false, [2, 0]],
    ['Shift+Tab into the row before, past a locked cell', [2, 0], 'horizontal', true, [1, 0]],
    ['Tab on the last cell', [2, 2], 'horizontal', false, undefined],
    ['Enter past a locked cell', [0, 2], 'vertical', false, [2, 2]],
    ['Shift+Enter on the first row', [0, 0], 'vertical', true, undefined],
    ['a cell that has gone', [-1, 0], 'vertical', false, undefined],
  ] as const)('%s', (_, [row, column], direction, reverse, goal) => {
    const next = nextEditableCell(rows, columns, { row, column }, direction, reverse);
    expect(next && [next.row, next.column]).toEqual(goal);
  });
});

describe('moveByKey', () => {
  const size = { rows: 50, columns: 4, page: 10 };

  it.each([
    ['ArrowDown', false, [6, 2]],
    ['ArrowLeft', false, [5, 1]],
    ['PageUp', false, [0, 2]],
    ['End', false, [5, 3]],
    ['End', true, [49, 3]],
    ['Home', true, [0, 0]],
    ['x', false, undefined],
  ] as const)('%s, with Control: %s', (key, ctrlKey, goal) => {
    const next = moveByKey({ key, ctrlKey, metaKey: false }, { row: 5, column: 2 }, size);
    expect(next && [next.row, next.column]).toEqual(goal);
  });
});

it('shares the width among the columns, whatever stands beside them', () => {
  const actions = [{ name: 'remove', label: 'Remove' }];
  const columns = [{ width: '60%', minWidth: '190px' }, {}, { width: '44px' }, { actions }];
  expect(columnWidths({ items: [], columns, selectable: true, trackBy: () => '' })).toEqual({
    tracks: '38px minmax(190px, 60fr) minmax(120px, 40fr) 44px 46px',
    minimum: 'calc(38px + 190px + 120px + 44px + 46px)',
  });
});
