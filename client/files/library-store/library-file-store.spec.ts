/*
 * Checks how the store of library files takes in records, server events and late answers, and how
 * linked attachments and drops get their data. The store tests begin with `start`, seed files or
 * ask for them, push events over the page's bus and answer the requests by hand. They await `pass`
 * after an answer, before they look at what the store made of it.
 */
import { TestBed } from '@angular/core/testing';

import { startSignedIn } from '@client/orgs/testing/signed-in-page';
import { LibraryFileSummary, LibraryFileEntry } from '@common/protocol/library-records';

import { LibraryDrag } from './library-drag';
import { libraryPathLabel, toLibraryFileEntry } from './library-entries';
import { LibraryFileStore } from './library-file-store';
import { applyLibraryEntryToAttachment } from './linked-copies';

const LOGOS = [{ id: 'marketing', name: 'Marketing' }];

const logo = (fields: Partial<LibraryFileSummary> = {}): LibraryFileSummary => ({
  id: 'logo',
  fileName: 'logo.png',
  mimeType: 'image/png',
  fileSize: 900,
  version: 1,
  hasThumbnail: true,
  ...fields,
});

/**
 * A request is handed out by `waiting` just once, even if it is still unanswered, so a later empty
 * list means that nothing new was sent.
 */
function start() {
  const page = startSignedIn();
  const store = TestBed.inject(LibraryFileStore);
  const push = (type: string, fields: object) => page.bus.publish('MessageReceived', { type, ...fields });
  const waiting = (id = 'logo') => page.requests(`/library/files/${id}`);
  const entry = (id = 'logo') => store.fileMap().get(id);
  return { ...page, store, push, waiting, entry };
}

it('writes nothing when a file comes again as it was', () => {
  const { store } = start();
  store.seedFromViews([logo()], LOGOS);
  const before = store.fileMap();
  const same = {
    ...toLibraryFileEntry(
      logo(),
      LOGOS.map((folder) => ({ ...folder })),
    ),
    width: undefined,
  };
  // The copied path folders and the undefined width count as equal to the stored values, and the
  // entry without an id is filtered out. So the map itself must stay the same object, or views
  // would update for nothing.
  store.seed([same, { libraryFileId: '', status: 'Available' }]);
  expect(store.fileMap()).toBe(before);
  store.seedFromViews([logo({ version: 2 })], LOGOS);
  expect(store.fileMap()).not.toBe(before);
});

it('loads a changed file once more, however often it changes during the request', async () => {
  const { store, push, waiting, entry, pass } = start();
  void store.ensure(['logo', 'logo', '']);
  const [first, ...others] = waiting();
  expect(others).toEqual([]);
  // Change events are ignored for files that the map doesn't hold, so the file is stored while its
  // first request is still open.
  store.seedFromDetail(logo());
  for (let count = 0; count < 3; count++) {
    push('LibraryFileChanged', { orgId: 'org-1', libraryFileId: 'logo' });
  }
  push('LibraryFileChanged', { orgId: 'org-2', libraryFileId: 'logo' });
  expect(waiting()).toEqual([]);
  first?.flush(logo());
  await pass();
  const again = waiting();
  expect(again).toHaveLength(1);
  again[0]?.flush(logo({ version: 2, path: LOGOS }));
  await pass();
  expect(waiting()).toEqual([]);
  expect(entry()).toMatchObject({ version: 2, path: LOGOS });
});

it('keeps a file deleted when an older answer still brings it', async () => {
  const { store, push, waiting, entry, pass } = start();
  store.seedFromDetail(logo());
  void store.refetch('logo');
  push('LibraryFileChanged', { libraryFileId: 'logo', isDeleted: true });
  // This answer belongs to the request sent before the deletion. Writing it would bring the file
  // back, so the store checks for the deleted status first.
  waiting()[0]?.flush(logo());
  await pass();
  expect(entry()).toEqual({ libraryFileId: 'logo', status: 'Deleted' });
});

it('loads linked files again when access rights change, and drops the others', async () => {
  const { store, push, waiting, entry, pass } = start();
  store.seedFromViews([logo(), logo({ id: 'listed' })], LOGOS);
  // Neither link brings a record. The logo is stored already, so only `secret` is requested.
  store.learnFrom([{ libraryFileId: 'logo' }, { libraryFileId: 'secret' }]);
  waiting('secret')[0]?.flush(null, { status: 404, statusText: 'Not Found' });
  await pass();
  expect(entry('secret')?.status).toBe('NoAccess');

  // The event touches all three files: two lie in the folder, and `secret` has no access. The
  // linked ones are requested again, while `listed` is dropped without a request.
  push('LibraryAccessChanged', { folderId: 'marketing' });
  expect([waiting(), waiting('secret'), waiting('listed')].map(({ length }) => length)).toEqual([1, 1, 0]);
  expect(entry('listed')).toBeUndefined();
});

it('shows a linked attachment as the library describes it, and empty without access', () => {
  const attachment = { chatFileId: '', fileName: 'old.png', libraryFileId: 'logo', uploadedById: 'ann' };
  const shownWith = (entry: LibraryFileEntry) =>
    applyLibraryEntryToAttachment(attachment, new Map([['logo', entry]]));
  const available = toLibraryFileEntry(logo(), LOGOS);
  expect(shownWith(available)).toMatchObject({ fileName: 'logo.png', fileSize: 900, uploadedById: 'ann' });
  // The entry still carries its name and size here, so the empty fields come from the status
  // alone.
  expect(shownWith({ ...available, status: 'NoAccess' })).toMatchObject({ fileName: '', fileSize: 0 });
  expect(libraryPathLabel(available)).toBe('Org Library / Marketing');
  expect(libraryPathLabel({ ...available, path: [] })).toBe('Org Library');
});

it.each([
  ['{"libraryFileId":"other","fileName":"b.png","fileSize":2}', 'other'],
  ['{"libraryFileId":1}', 'logo'],
  ['not JSON', 'logo'],
  ['', 'logo'],
])('takes a drop with the data %s', (text, expected) => {
  const drag = TestBed.inject(LibraryDrag);
  // `getData` returns the row's text whatever `start` has written. An expected `logo` can
  // therefore only come from the item that the service remembers.
  const data = { setData: vi.fn(), getData: () => text } as unknown as DataTransfer;
  drag.start({ libraryFileId: 'logo', fileName: 'a.png', fileSize: 1 }, data);
  expect(drag.read(data)?.libraryFileId).toBe(expected);
});
