/*
 * Runs the name check against one existing group, "Sales", with cases for blank input, both length
 * limits and duplicates.
 */
import { groupNameError } from './group-name';

it.each([
  ['', 'blank'],
  ['   ', 'blank'],
  [' ', 'tooShort'],
  ['A', 'tooShort'],
  ['A ', undefined],
  ['x'.repeat(50), undefined],
  ['x'.repeat(51), 'tooLong'],
  [' Sales ', 'taken'],
  ['sales', undefined],
])('finds what is wrong with the name "%s" of a group', (typed, expected) => {
  expect(groupNameError(typed, ['Sales'])).toBe(expected);
});
