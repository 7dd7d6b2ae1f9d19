/*
 * Runs the library facade against HTTP requests that the tests answer by hand, to check when
 * folders are read, which of several answers counts, and where the person ends up when a folder is
 * lost. `start` builds the signed-in page and the helpers, most of which let pending work pass
 * before they return. A request is handed out once: when `requests` has returned it, a later call
 * no longer finds it, so tests that answer late keep it in a variable.
 */
import { inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { Features } from '@client/core/features/features';
import { LibraryFileStore } from '@client/files/library-store/library-file-store';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { startSignedIn } from '@client/orgs/testing/signed-in-page';
import { LibraryFolder, LibraryFolderView } from '@common/protocol/library-records';

import { linkedCopiesPhrase, summarizeLinkedCopies } from './linked-copy-phrases';
import { OrgLibraryFacade } from './org-library.facade';

/**
 * Each folder with those above it, from the outermost to the nearest. The last one is therefore
 * the parent, and the count plus one is the depth: "deep" lies in "inner" at depth 3.
 */
const FOLDERS: Readonly<Record<string, readonly string[]>> = {
  top: [],
  inner: ['top'],
  deep: ['top', 'inner'],
};

const folder = (id: string): LibraryFolder => ({
  id,
  name: `Name of ${id}`,
  parentFolderId: FOLDERS[id]?.at(-1) ?? null,
  depth: (FOLDERS[id]?.length ?? 0) + 1,
  isRestricted: false,
  childFolderCount: 0,
  childFileCount: 0,
  access: null,
  accessSummary: [],
});

/** A listing whose path ends with the folder itself, as the service may send it. */
const view = (id: string | null, fields: Partial<LibraryFolderView> = {}): LibraryFolderView => ({
  folder: id === null ? null : folder(id),
  path: id === null ? [] : [...(FOLDERS[id] ?? []), id].map((one) => ({ id: one, name: `Name of ${one}` })),
  folders: [],
  files: [],
  canManage: true,
  ...fields,
});

function start() {
  const page = startSignedIn([{ provide: HalvioFacade, useValue: { channelMap: () => new Map() } }]);
  // With the flag off, `library.start()` returns before it reads any folder.
  page.bus.publish('FlagsLoaded', { 'enable-file-library': true });
  const library = TestBed.inject(OrgLibraryFacade);
  const requests = (id: string | null) =>
    page.requests(id === null ? '/library/items' : `/library/folders/${id}/items`);
  const answer = async (id: string | null, fields?: Partial<LibraryFolderView>) => {
    const waiting = requests(id);
    // Exactly one request must be waiting, so a missing or doubled read fails here. The id is
    // compared along with it only to show in the failure which folder was meant.
    expect([id, waiting.length]).toEqual([id, 1]);
    waiting[0]?.flush(view(id, fields));
    await page.pass();
  };
  const refuse = async (id: string) => {
    requests(id)[0]?.flush(null, { status: 404, statusText: 'Not Found' });
    await page.pass();
  };
  const open = async (id: string | null) => {
    // Not awaited: the promise waits for the listing, which is answered only two lines below.
    void library.openFolder(id);
    await page.pass();
    await answer(id);
  };
  const push = async (type: string, fields: object = {}) => {
    // "org-1" is the org that the page starts in.
    page.bus.publish('MessageReceived', { type, orgId: 'org-1', ...fields });
    await page.pass();
  };
  return { ...page, library, requests, answer, refuse, open, push };
}

beforeEach(() => localStorage.clear());
afterEach(() => vi.useRealTimers());

it('shows a folder again at once, and reads it again only after a change', async () => {
  const { library, open, push, requests, answer, pass } = start();
  await open('top');
  await open('inner');
  // The service's path for "inner" is "top" and then "inner" itself; the facade leaves out the
  // folder itself.
  expect(library.currentPath()).toEqual([{ id: 'top', name: 'Name of top' }]);
  void library.openFolder('top');
  await pass();
  expect([library.loadState(), requests('top').length]).toEqual(['Loaded', 0]);
  // A change above concerns everything below it, but only what shows is read now.
  await push('LibraryFolderContentsChanged', { folderId: 'top' });
  // The old listing of "top" stays on show while it is read again. "inner" is out of date too, but
  // isn't requested until it is opened.
  expect([library.loadState(), requests('inner').length]).toEqual(['Loaded', 0]);
  await answer('top');
  void library.openFolder('inner');
  await pass();
  // Its old listing shows at once, although the new one is still on its way.
  expect(library.loadState()).toBe('Loaded');
  await answer('inner');
});

it('reads a folder once more if it changes while it is read for the first time', async () => {
  const { library, push, requests, answer, pass } = start();
  void library.openFolder('inner');
  await pass();
  const [early] = requests('inner');
  // No listing has arrived yet, so nothing has told the client that "inner" lies below "top"; the
  // change must count all the same.
  await push('LibraryFolderContentsChanged', { folderId: 'top' });
  // Only this early answer denies managing, so the `true` at the end must come from the second
  // read.
  early?.flush(view('inner', { canManage: false }));
  await pass();
  await answer('inner');
  expect(library.canManage()).toBe(true);
});

it('keeps the folder that was opened last, whichever answer comes last', async () => {
  const { library, requests, pass } = start();
  void library.openFolder('top');
  void library.openFolder('inner');
  await pass();
  // Answered in reverse order, so the late listing of "top" gets its chance to take over.
  requests('inner')[0]?.flush(view('inner'));
  requests('top')[0]?.flush(view('top'));
  await pass();
  expect(library.currentFolder()?.id).toBe('inner');
});

it('tells at once that a folder is out of reach while offline, and loads it when the connection is back', async () => {
  const { library, requests, pass, isOnline, bus } = start();
  isOnline.set(false);
  void library.openFolder('top');
  await pass();
  // No request has been answered or refused yet: being offline is enough for the error.
  expect(library.loadState()).toBe('Error');
  isOnline.set(true);
  bus.publish('BackOnline');
  await pass();
  // The first request may wait much longer before it is tried again.
  const [, again] = requests('top');
  // The error gives way as soon as the folder is requested again, before any answer.
  expect(library.loadState()).toBe('Loading');
  again?.flush(view('top'));
  await pass();
  expect(library.currentFolder()?.id).toBe('top');
});

it.each([
  ['LibraryFolderContentsChanged', { folderId: 'inner' }, 'That folder was deleted.'],
  ['LibraryAccessChanged', {}, 'You no longer have access to "Name of deep"'],
])('goes up from a folder that is gone after %s', async (type, fields, text) => {
  const { library, open, push, refuse, answer, feedback } = start();
  await open('deep');
  await push(type, fields);
  // "deep" and then its parent "inner" are both refused, so the search for a way up has to go on
  // to "top".
  await refuse('deep');
  expect(library.loadState()).toBe('Loading');
  await refuse('inner');
  await answer('top');
  expect(library.currentFolderId()).toBe('top');
  // One message for the whole climb, and it concerns the folder that was open, not "inner", which
  // was refused on the way.
  expect(feedback.successes).toEqual([text]);
});

it('stays where the person goes while a way up from a lost folder is sought', async () => {
  const { library, open, push, refuse, requests, answer, pass, feedback } = start();
  await open('deep');
  await push('LibraryAccessChanged');
  await refuse('deep');
  // The person leaves for the root while the request for "inner" is still waiting. Its answer then
  // must neither move them nor bring up a message.
  void library.openFolder(null);
  await pass();
  requests('inner')[0]?.flush(view('inner'));
  await answer(null);
  expect([library.currentFolderId(), library.loadState(), feedback.successes]).toEqual([null, 'Loaded', []]);
});

it('remembers the folder for this org only, and does not miss it when it is gone', async () => {
  const { library, open, requests, refuse, answer, pass, bus, enterOrg, feedback } = start();
  await open('top');
  enterOrg('org-2');
  // After a reset, `start` looks up the remembered folder again instead of using the current one.
  // "org-2" has none yet, so the root is read and "top" is not.
  bus.publish('ResetData');
  void library.start();
  await pass();
  expect(requests('top')).toEqual([]);
  requests(null)[0]?.flush(view(null));
  await pass();
  await open('inner');
  bus.publish('ResetData');
  void library.start();
  await pass();
  // The remembered folder is gone, and the root takes its place. Unlike the loss of an open
  // folder, this brings no message.
  await refuse('inner');
  await answer(null);
  expect([library.currentFolderId(), feedback.successes]).toEqual([null, []]);
});

it('takes no file from an answer for another org', async () => {
  const { library, requests, pass, bus } = start();
  void library.openFolder(null);
  await pass();
  const [late] = requests(null);
  // The request was sent before the reset and is answered after it, so its files must reach
  // neither the store nor the view.
  bus.publish('ResetData');
  const file = { id: 'secret', fileName: 'secret.txt' } as LibraryFolderView['files'][number];
  late?.flush(view(null, { files: [file] }));
  await pass();
  expect(TestBed.inject(LibraryFileStore).fileMap().size).toBe(0);
  expect(library.currentView()).toBeNull();
});

it('finds what was typed last', async () => {
  const { library, pass, http } = start();
  const searches = () => http.match(({ url }) => url.endsWith('/library/search'));
  library.setFilterText('a');
  // Too short a pause for a search to start: "a" is never sent, and the next 300 ms bring a single
  // request, for "ab" without its space.
  await pass(100);
  library.setFilterText('ab ');
  await pass(300);
  const [first, ...others] = searches();
  expect([first?.request.body, others]).toEqual([{ searchText: 'ab', top: 100 }, []]);
  library.setFilterText('abc');
  await pass(300);
  // The newer search is answered first with 3 results, then the older one with 2; the count must
  // stay 3.
  searches()[0]?.flush({ results: [], totalCount: 3 });
  first?.flush({ results: [], totalCount: 2 });
  await pass();
  expect(library.searchResults()?.totalCount).toBe(3);
  library.clearFilter();
  // Checked without a wait, since clearing takes effect at once.
  expect([library.searchState(), library.searchResults()]).toEqual(['Idle', null]);
});

it('takes what was typed to the search among all files', () => {
  const { library } = start();
  const found: string[] = [];
  // `run` calls `inject`, which works only in an injection context, so the org's id in the result
  // shows that the search is run in one.
  TestBed.inject(Features).use([
    {
      fileSearches: [
        { order: 1, run: (text) => found.push(`${text} in ${inject(AuthFacade).currentOrgId()}`) },
      ],
    },
  ]);
  library.setFilterText(' plan ');
  library.searchAllFiles();
  expect(found).toEqual(['plan in org-1']);
});

it('tries a change again while somebody else changes the library, and then shows it', async () => {
  const { library, open, requests, answer, pass, http } = start();
  await open(null);
  const renamed = library.rename({ kind: 'Folder', folder: folder('top') }, ' New ');
  await pass();
  const patches = () => http.match(({ method }) => method === 'PATCH');
  // A 409 with the code "Busy" is tried again and doesn't reject the rename.
  patches()[0]?.flush({ code: 'Busy' }, { status: 409, statusText: 'Conflict' });
  await pass(500);
  const [again] = patches();
  expect(again?.request.body).toEqual({ name: 'New' });
  // The listing is read only after the change has succeeded, not between the attempts.
  expect(requests(null)).toEqual([]);
  again?.flush(null);
  await pass();
  await answer(null);
  await renamed;
});

// Channels come first, then names in order, and three are shown at most: five names leave 5 - 3 =
// 2 others. An id without a name adds to the hidden ones, 1 + 1 = 2, and with no name shown the
// word "other" is left out. A repeated id counts once, so "ann" twice and one hidden give Alice
// and 1 other.
it.each([
  [['b', 'ann', 'a'], 0, '#a, #b and Alice'],
  [['b', 'ann', 'a', 'c', 'd'], 0, '#a, #b, #c and 2 other conversations'],
  [['unknown'], 1, '2 conversations'],
  [['ann', 'ann'], 1, 'Alice and 1 other conversation'],
  [[], 0, null],
])('names the conversations of linked copies: %s', (chatIds, hidden, phrase) => {
  const names: Readonly<Record<string, string>> = { a: '#a', b: '#b', c: '#c', d: '#d', ann: 'Alice' };
  expect(linkedCopiesPhrase(summarizeLinkedCopies(chatIds, hidden, (id) => names[id]))).toBe(phrase);
});
