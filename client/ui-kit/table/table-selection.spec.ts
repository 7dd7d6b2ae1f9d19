import { signal } from '@angular/core';

import { TableConfig } from './table-config';
import { TableSelection } from './table-selection';

interface City {
  readonly id: string;
  readonly name: string;
}

const [bergen, lyon, pune]: City[] = ['Bergen', 'Lyon', 'Pune'].map((name) => ({ id: name[0] ?? '', name }));

const tableOf = (...items: (City | undefined)[]) =>
  ({ items, columns: [], selectable: true, trackBy: (_: number, row: City) => row.id }) as TableConfig<City>;

describe('TableSelection', () => {
  it('keeps its rows in the order in which they were chosen, through sorts and with their newest records', () => {
    const config = signal(tableOf(bergen, lyon, pune));
    const selection = new TableSelection(config);
    selection.toggle(pune as City);
    selection.toggle(bergen as City);

    const renamed = { id: 'B', name: 'Bjørgvin' };
    config.set(tableOf(pune, lyon, renamed));
    expect(selection.rows()).toEqual([pune, renamed]);

    config.set(tableOf(lyon));
    expect([selection.rows(), selection.isSome(), selection.isAll()]).toEqual([
      [pune, renamed],
      false,
      false,
    ]);
  });

  it('ticks all when some are ticked, and clears only the rows of the table when all are', () => {
    const config = signal(tableOf(bergen, lyon, pune));
    const selection = new TableSelection(config);
    selection.toggle(lyon as City);
    expect([selection.isSome(), selection.isAll()]).toEqual([true, false]);
    selection.toggleAll();
    expect([selection.isSome(), selection.isAll()]).toEqual([false, true]);
    config.set(tableOf(bergen));
    selection.toggleAll();
    expect(selection.rows()).toEqual([lyon, pune]);
  });

  it('warns once when rows have no key', () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    // @ts-expect-error The type demands what the warning is about.
    const config: TableConfig<City> = { items: [bergen, lyon] as City[], columns: [], selectable: true };
    const selection = new TableSelection(signal(config));
    selection.toggle(lyon as City);
    expect([selection.has('1'), selection.keys()]).toEqual([true, ['0', '1']]);
    expect(warn).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('requires a `trackBy`'));
  });
});
