/*
 * Pins down how names are judged against a folder's listing and how a file name is split.
 */
import { splitFileExtension } from '@common/library/library-rules';

import { validateLibraryName } from './library-names';

const listing = {
  folders: [{ id: 'notes', name: 'NOTES.TXT' }],
  files: [{ id: 'plan', fileName: 'Plan.pdf' }],
};

// The length limit is inclusive: 255 characters pass, 256 don't. A tab at the edge is trimmed
// before the check, one in the middle is forbidden.
it.each([
  ['   ', 'Empty'],
  ['a'.repeat(255), undefined],
  ['a'.repeat(256), 'TooLong'],
  ['a:b', 'ForbiddenCharacters'],
  ['a\tb', 'ForbiddenCharacters'],
  ['\ta b ', undefined],
  ['notes.txt', 'Conflict'],
  [' plan.PDF ', 'Conflict'],
])('judges the name %j', (name, expected) => {
  expect(validateLibraryName(name, listing)).toBe(expected);
});

it('lets an item keep its own name in another case', () => {
  expect(validateLibraryName('PLAN.pdf', listing, 'plan')).toBeUndefined();
});

// Only the last dot splits, and a leading dot doesn't.
it.each([
  ['archive.tar.gz', 'archive.tar', '.gz'],
  ['.env', '.env', ''],
  ['readme', 'readme', ''],
])('splits %s', (name, base, extension) => {
  expect(splitFileExtension(name)).toEqual({ base, extension });
});
