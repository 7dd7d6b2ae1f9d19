import { LibraryFile, LibraryFolder } from '@common/protocol/library-records';

import { LibraryUploadRow } from '../uploads/upload-row';
import { foldedCount } from './breadcrumbs';
import { listedEntries } from './panel-entries';

const file = (fileName: string) => ({ id: fileName, fileName }) as LibraryFile;
const upload = (fileName: string, fields: Partial<LibraryUploadRow> = {}) =>
  ({ localId: fileName, fileName, status: 'Uploading', ...fields }) as LibraryUploadRow;

it('shows an upload where its file will be, until the file is there', () => {
  const view = { folders: [{ id: 'Z' } as LibraryFolder], files: [file('a.txt'), file('c.txt')] };
  const keys = (...uploads: LibraryUploadRow[]) => listedEntries(view, uploads).map(({ key }) => key);
  expect(keys(upload('B.txt'))).toEqual(['folder:Z', 'file:a.txt', 'upload:B.txt', 'file:c.txt']);
  expect(keys(upload('d.txt'))).toEqual(['folder:Z', 'file:a.txt', 'file:c.txt', 'upload:d.txt']);
  expect(keys(upload('c.txt', { status: 'Completed', fileId: 'c.txt' }))).not.toContain('upload:c.txt');
});

it.each([
  [400, 0],
  [330, 1],
  [260, 2],
  [10, 3],
])('folds as few folders as possible into %d px', (available, expected) => {
  const widths = { crumbs: [80, 60, 60, 60, 60], more: 20, separator: 10 };
  expect(foldedCount(widths, available)).toBe(expected);
});
