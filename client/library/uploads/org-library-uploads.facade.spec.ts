/*
 * Drives the uploads facade on a signed-in test page, where requests are answered by hand and
 * server events are published on the page's bus. A file takes three kinds of request, to initiate,
 * to send its pieces and to finalize, and its row then stays in Processing until an event or a
 * question to the service ends it. The asynchronous helpers of start() take one or more of these
 * steps and then let pending work run, so that a test can stop in between and look at the rows.
 */
import { TestBed } from '@angular/core/testing';

import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { startSignedIn } from '@client/orgs/testing/signed-in-page';
import { LIBRARY_FILE_SIZE_LIMIT } from '@common/library/library-rules';

import { OrgLibraryUploadsFacade } from './org-library-uploads.facade';

function start() {
  const page = startSignedIn([{ provide: HalvioFacade, useValue: { channelMap: () => new Map() } }]);
  const uploads = TestBed.inject(OrgLibraryUploadsFacade);
  // The content 'abc' makes each file 3 bytes long, which is the totalSize that the first test
  // expects.
  const add = async (...names: readonly string[]) => {
    uploads.upload(
      names.map((name) => new File(['abc'], name)),
      null,
    );
    await page.pass();
  };
  const statuses = () => uploads.rows().map(({ status }) => status);
  // Asking uses the requests up: a later call gives those that have come since. The retry test
  // relies on this when it expects an empty list.
  const initiations = () => page.requests('/files/initiate');
  /** Lets the service accept a file and all that follows, up to the last request. */
  const accept = async (fileId: string) => {
    // The upload id is made from the file id, so 'a' leads to the paths /up-a/chunks and
    // /up-a/finalize.
    initiations()[0]?.flush({ uploadId: `up-${fileId}`, fileId });
    await page.pass();
    page.requests(`/up-${fileId}/chunks`).forEach((request) => request.flush(null));
    await page.pass();
  };
  const finalize = async (fileId: string) => {
    page.requests(`/up-${fileId}/finalize`)[0]?.flush(null);
    await page.pass();
  };
  const push = async (type: string, fields: object) => {
    page.bus.publish('MessageReceived', { type, ...fields });
    await page.pass();
  };
  const refuse = async (code: string, status = 409) => {
    initiations()[0]?.flush({ code, suggestedName: 'a (2).txt' }, { status, statusText: 'No' });
    await page.pass();
  };
  return { ...page, uploads, add, statuses, initiations, accept, finalize, push, refuse };
}

// Puts the real clock back, so that a faked one doesn't reach into the next test.
afterEach(() => vi.useRealTimers());

it('sends two files at a time, and tells once how many have arrived', async () => {
  const { add, statuses, initiations, push, pass, requests, feedback } = start();
  await add('a.txt', 'b.txt', 'c.txt');
  const [first, second, ...others] = initiations();
  expect([first?.request.body, others]).toEqual([
    { fileName: 'a.txt', totalSize: 3, folderId: null, onConflict: 'Fail' },
    [],
  ]);
  first?.flush({ uploadId: 'one', fileId: 'a' });
  second?.flush({ uploadId: 'two', fileId: 'b' });
  await pass();
  for (const id of ['one', 'two']) {
    requests(`/${id}/chunks`)[0]?.flush(null);
    await pass();
    requests(`/${id}/finalize`)[0]?.flush(null);
    await pass();
  }
  // A finalized file gives up its place in the pool although the service still works on it, so the
  // third file has begun.
  expect(statuses()).toEqual(['Processing', 'Processing', 'Uploading']);
  expect(initiations()).toHaveLength(1);
  await push('LibraryFileUploadCompleted', { fileId: 'a', orgId: 'org-2' });
  await push('LibraryFileUploadCompleted', { fileId: 'a' });
  await push('LibraryFileUploadCompleted', { fileId: 'b' });
  // The message comes 1000 ms after the latest completion, so one message counts both files.
  await pass(1000);
  expect(statuses()).toEqual(['Uploading']);
  expect(feedback.successes).toEqual(['Uploaded 2 files']);
});

it('does not wait for an end that was told before the last answer', async () => {
  const { add, accept, finalize, push, statuses } = start();
  await add('a.txt');
  await accept('a');
  await push('LibraryFileUploadCompleted', { fileId: 'a' });
  // The early end is only noted. The row can't finish before the answer to finalize is there.
  expect(statuses()).toEqual(['Uploading']);
  await finalize('a');
  expect(statuses()).toEqual([]);
});

it('asks after an outage for what it waits for', async () => {
  const { add, accept, finalize, statuses, requests, bus, pass } = start();
  await add('a.txt');
  await accept('a');
  await finalize('a');
  bus.publish('BackOnline');
  await pass();
  // Version 1 is above the 0 that a new file starts from, so it counts as the result of this
  // upload.
  requests('/library/files/a')[0]?.flush({ id: 'a', uploadStatus: 'Completed', version: 1 });
  await pass();
  expect(statuses()).toEqual([]);
});

it('waits for a service that is away for a while', async () => {
  const { add, initiations, requests, finalize, statuses, pass } = start();
  await add('a.txt');
  initiations()[0]?.flush({ uploadId: 'up-a', fileId: 'a' });
  await pass();
  // A round in which no piece is waiting for an answer just lets a second pass.
  for (let second = 0; second < 60; second++) {
    requests('/up-a/chunks')[0]?.flush(null, { status: 502, statusText: 'Away' });
    await pass(1000);
  }
  await pass(8000);
  requests('/up-a/chunks')[0]?.flush(null);
  await pass();
  await finalize('a');
  expect(statuses()).toEqual(['Processing']);
});

it('uploads a file once when it is tried again after an outage', async () => {
  const { uploads, add, statuses, initiations, isOnline, pass } = start();
  await add('a.txt', 'b.txt', 'c.txt');
  const running = initiations();
  // The third file is still waiting for its turn, and has to fail together with the two that are
  // being sent.
  isOnline.set(false);
  await pass();
  expect(statuses()).toEqual(['Failed', 'Failed', 'Failed']);
  isOnline.set(true);
  await pass();
  uploads.rows().forEach(({ localId }) => uploads.retry(localId));
  await pass();
  // Retries don't go through the pool of two, so all three start at once.
  expect(initiations()).toHaveLength(3);
  // The late answers end the aborted tries and let the pool get to the third file, whose retry is
  // running already. Neither may send anything or touch a row.
  running.forEach((request) => request.flush({ uploadId: 'late', fileId: 'late' }));
  await pass();
  expect([initiations(), statuses()]).toEqual([[], ['Uploading', 'Uploading', 'Uploading']]);
});

it('asks about each taken name, one after another', async () => {
  const { uploads, add, refuse, initiations, statuses, pass } = start();
  await add('a.txt', 'b.txt');
  const place = () => `${uploads.conflictPosition()} of ${uploads.conflictBatchSize()}`;
  initiations().forEach((request) =>
    request.flush({ code: 'NameConflict' }, { status: 409, statusText: 'Conflict' }),
  );
  await pass();
  // Two open conflicts in a batch of two give the position 2 - 2 + 1 = 1. The answer suggests no
  // name, so the file's own name is used.
  expect([place(), uploads.currentConflict()?.suggestedName]).toEqual(['1 of 2', 'a.txt']);
  uploads.resolveConflict('upload-1', 'Skip');
  expect([place(), statuses()]).toEqual(['2 of 2', ['Conflict']]);
  uploads.resolveConflict('upload-2', 'Replace');
  await pass();
  expect(uploads.conflictBatchSize()).toBe(0);
  expect(uploads.rows()).toMatchObject([{ mode: 'Replace', status: 'Uploading' }]);
  await refuse('FileTypeNotAllowed', 400);
  expect(uploads.rows()).toMatchObject([{ status: 'Failed', error: 'FileTypeNotAllowed' }]);
});

it('sends nothing of a file that is too large', async () => {
  const { uploads, initiations, pass } = start();
  // Overrides the size, so that no file of that length has to be built.
  const sized = (size: number) => Object.defineProperty(new File([], `${size}`), 'size', { value: size });
  uploads.upload([sized(LIBRARY_FILE_SIZE_LIMIT), sized(LIBRARY_FILE_SIZE_LIMIT + 1)], 'folder');
  await pass();
  // A file of exactly the limit is sent, and one byte more is refused before any request.
  expect(initiations()).toHaveLength(1);
  expect(uploads.rowsForFolder('folder').map(({ error }) => error)).toEqual([undefined, 'FileTooLarge']);
});
