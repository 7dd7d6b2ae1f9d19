import { withDropped } from './with-dropped';

it.each([
  ['a', 2, 'bca'],
  ['c', 0, 'cab'],
  ['b', 9, 'acb'],
  ['gone', 0, 'abc'],
])('moves what was taken: %s to %i gives %s', (id, index, expected) => {
  const records = [...'abc'].map((one) => ({ id: one }));
  expect(
    withDropped(records, id, index)
      .map((record) => record.id)
      .join(''),
  ).toBe(expected);
});
