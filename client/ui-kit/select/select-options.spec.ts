import { filterRows, sortOptions, toRow } from './select-options';

describe('options of a select', () => {
  const people = [
    { id: 'p1', name: 'mara', team: { name: 'Design' }, labels: ['lead'] },
    { id: 'p2', name: 'Ben', team: { name: 'Product' } },
    { id: 'p3', name: 'Lars', team: { name: 'Design' } },
  ];
  const rows = people.map((person) => toRow(person, 'name', 'id'));
  const found = (search: string, properties?: string[]) =>
    filterRows(rows, search, properties).map((row) => row.value);

  it('takes label and value from the named properties, else the record itself', () => {
    expect(toRow('Ann', 'name', 'id')).toEqual({ label: 'Ann', value: 'Ann', rawOption: 'Ann' });
    expect(rows[0]).toEqual({ label: 'mara', value: 'p1', rawOption: people[0] });
    expect(toRow(people[0]).value).toBe(people[0]);
  });

  it.each([
    ['', undefined, ['p1', 'p2', 'p3']],
    ['DESIGN', undefined, ['p1', 'p3']],
    ['lead', undefined, ['p1']],
    // Names of fields aren't searched: these two would match every row.
    ['label', undefined, []],
    ['team', undefined, []],
    ['a', ['name'], ['p1', 'p3']],
    ['design', ['name', 'nickname'], []],
  ])('searches "%s" in %s', (search, properties, expected) => {
    expect(found(search, properties)).toEqual(expected);
  });

  it('sorts a copy, records regardless of case', () => {
    expect(sortOptions(people, 'name').map(({ name }) => name)).toEqual(['Ben', 'Lars', 'mara']);
    expect(sortOptions(['b', 'a', 'C'], 'name')).toEqual(['C', 'a', 'b']);
    expect(people[0]?.name).toBe('mara');
  });
});
