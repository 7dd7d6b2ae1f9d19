/*
 * Tests the files facade against a signed-in test page whose HTTP requests are answered by hand.
 * Each test registers files, pushes server events and flushes responses in a chosen order, then
 * reads the record from the facade. Many cases depend on that order: news, removals or new
 * versions arrive while a request is still open. Object URLs are mocked and counted, so that a
 * test can see which ones are left.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { startSignedIn } from '@client/orgs/testing/signed-in-page';
import { ChatFile, MessageAttachment } from '@common/protocol/chat-records';

import { HalvioFilesFacade } from './halvio-files.facade';
import { LibraryFileStore } from './library-store/library-file-store';

const PLACE = { chat: { id: 'c' }, messageId: 'm' };
/**
 * hasThumbnail makes registering this file request its thumbnail; the PDF below requests none.
 */
const PICTURE: MessageAttachment = {
  chatFileId: 'f',
  fileName: 'dune.png',
  mimeType: 'image/png',
  uploadStatus: 'Completed',
  previewStatus: 'None',
  hasThumbnail: true,
};
const PDF: MessageAttachment = {
  ...PICTURE,
  fileName: 'plan.pdf',
  mimeType: 'application/pdf',
  hasThumbnail: false,
};

/**
 * Never reset, so no two tests get the same URL.
 */
let nextUrl = 0;
/**
 * The URLs that were created and not yet revoked.
 */
const urls = new Set<string>();

beforeEach(() => {
  vi.spyOn(URL, 'createObjectURL').mockImplementation(() => {
    const url = `blob:${nextUrl++}`;
    urls.add(url);
    return url;
  });
  vi.spyOn(URL, 'revokeObjectURL').mockImplementation((url) => void urls.delete(url));
  urls.clear();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Replaces the chat facade by a bare event stream, which is all that the files facade reads from
 * it here.
 */
function start() {
  const chatEvents = new Subject<object>();
  const page = startSignedIn([{ provide: HalvioFacade, useValue: { events: chatEvents } }]);
  const facade = TestBed.inject(HalvioFilesFacade);
  const push = (type: string, fields: object) => page.bus.publish('MessageReceived', { type, ...fields });
  // Answers only the first open request for the path and returns the intent it was sent with. A
  // number stands for an error status. The default content is 3 bytes long.
  const respond = async (path: string, content: Blob | number = new Blob(['...'])) => {
    const [request] = page.requests(path);
    if (typeof content === 'number') {
      request?.flush(null, { status: content, statusText: 'No' });
    } else {
      request?.flush(content);
    }
    // Lets the work that follows the response finish before the test looks at the record.
    await page.pass();
    return request?.request.params.get('intent');
  };
  const file = (id = 'f') => facade.fileMap().get(id);
  return { ...page, facade, chatEvents, push, respond, file };
}

// The first status comes before the file is known and has to wait for it. After that neither an
// event nor a new registration may lower Ready.
it('keeps what is known of a preview, also when the news comes before the file', async () => {
  const { facade, push, file } = start();
  push('FilePreviewStatusUpdated', { chatFileId: 'f', previewStatus: 'Ready' });
  void facade.registerFile({ ...PDF, previewStatus: 'Processing' }, PLACE);
  // Readable without waiting, since registering stores the record before it loads anything.
  expect(file()?.previewStatus).toBe('Ready');
  push('FilePreviewStatusUpdated', { chatFileId: 'f', previewStatus: 'Processing' });
  void facade.registerFile({ ...PDF, previewStatus: 'None' }, PLACE);
  expect(file()?.previewStatus).toBe('Ready');
});

it('asks for a thumbnail once, and lets news of the file stand when it comes', async () => {
  const { facade, push, respond, file, requests, pass } = start();
  // Both calls, and the news that follows, need the same thumbnail. Only one request gets an
  // answer, so a second one would leave Promise.all hanging.
  const registered = [facade.registerFile(PICTURE, PLACE), facade.registerFile(PICTURE, PLACE)];
  push('FilePreviewStatusUpdated', { chatFileId: 'f', previewStatus: 'Ready' });
  await pass();
  await respond('/thumb/f');
  await Promise.all(registered);
  expect(file()).toMatchObject({ thumbnailSrc: expect.any(String), previewStatus: 'Ready' });
  // A fresh object for the same file must not cause another request once the thumbnail is loaded.
  void facade.registerFile({ ...PICTURE }, PLACE);
  await pass();
  expect(requests('/thumb/f')).toEqual([]);
});

it('never brings back a file that was removed while something of it was on its way', async () => {
  const { facade, push, respond, file, pass } = start();
  void facade.registerFile(PICTURE, PLACE);
  // The file is removed before the answer comes, so a rejection is caught here and can't fail the
  // run.
  facade.getFullSize('f').catch(() => undefined);
  await pass();
  push('MessageAttachmentRemoved', { orgId: 'org-1', chatId: 'c', messageId: 'm', chatFileId: 'f' });
  await respond('/thumb/f');
  await respond('/files/f');
  // A list requested earlier may still name the file, so registering it again must have no effect.
  void facade.registerFile(PICTURE, PLACE);
  expect(file()).toBeUndefined();
  // Whatever the late answers brought, no object URL may be left behind.
  expect(urls.size).toBe(0);

  // A deleted message takes its files along, though the event names no file.
  void facade.registerFile({ ...PICTURE, chatFileId: 'g' }, PLACE);
  push('TeamChatMessageDeleted', { chatId: 'c', messageId: 'm' });
  expect(file('g')).toBeUndefined();
});

it('tells the service of a view, though the picture is there to play where it stands', async () => {
  const { facade, respond, file, pass } = start();
  void facade.registerFile({ ...PICTURE, fileName: 'wave.gif' }, PLACE);
  // Registering a GIF has already started an inline load. The view still needs its own request,
  // since that is how the service learns of it.
  const viewed = facade.getFullSize('f', 'View');
  await pass();
  expect(await respond('/files/f')).toBe('inline');
  expect(await respond('/files/f')).toBe('view');
  await viewed;
  expect(file()?.fullSrcIntent).toBe('View');
  await respond('/thumb/f');
  // One for the thumbnail and one for the full picture; the inline load leaves no third.
  expect(urls.size).toBe(2);
});

it('takes content away that the person may not see any more, and says so once', async () => {
  const { facade, respond, file, feedback, pass } = start();
  void facade.registerFile(PICTURE, PLACE);
  void facade.getFullSize('f');
  await pass();
  await respond('/files/f');
  expect(file()?.fullSrc).toBeDefined();
  // The content was loaded with the View intent, so showing it again only records an access. The
  // 404 to that takes the content away.
  void facade.recordViewIfCached('f', 'FullSize');
  await pass();
  await respond('/recordAccess', 404);
  expect(file()?.fullSrc).toBeUndefined();
  expect(facade.fullSizeFailedIds().has('f')).toBe(true);
  expect(feedback.errors).toEqual([{ message: 'This file is no longer available' }]);
});

it('calls a document without any content one that can’t be shown', async () => {
  const { facade, respond, file, pass } = start();
  void facade.registerFile(PDF, PLACE);
  void facade.createFilePreview('f');
  // The record gets its generatedFile before the request is answered, so a viewer can tell waiting
  // from failure.
  expect(file()?.generatedFile?.failedToLoad).toBe(false);
  await pass();
  await respond('/files/f', new Blob([]));
  expect(file()?.generatedFile?.failedToLoad).toBe(true);
});

it('opens a document that was asked for while the service was making it', async () => {
  const { facade, push, respond, file, requests, pass } = start();
  const document: ChatFile = { id: 'f', fileName: 'plan.docx', previewStatus: 'Processing' };
  void facade.registerFile(document, PLACE);
  // Resolves without a request while the status is Processing; the Ready event then starts the
  // load.
  await facade.createFilePreview('f');
  expect(requests('/preview/f')).toEqual([]);
  push('FilePreviewStatusUpdated', { chatFileId: 'f', previewStatus: 'Ready' });
  await pass();
  await respond('/preview/f');
  // The size is that of the default answer, and the name stays that of the original document.
  expect(file()?.generatedFile).toMatchObject({ fileType: 'pdf', size: 3, name: 'plan.docx' });
});

it('keeps nothing of a library file that has been replaced', async () => {
  const { facade, respond, file, pass } = start();
  const linked: ChatFile = { id: 'l', fileName: 'logo.png', hasThumbnail: true };
  void facade.registerLibraryFile(linked, 1, { messageId: 'm' });
  // Belongs to version 1 and is answered only after version 2 has been registered.
  const late = facade.getFullSize('l');
  await pass();
  await respond('/l/thumb');
  expect(file('l')?.thumbnailSrc).toBeDefined();
  void facade.registerLibraryFile(linked, 2);
  expect(file('l')?.thumbnailSrc).toBeUndefined();
  // The second registration names no message, so the known one is kept.
  expect(file('l')?.messageId).toBe('m');
  await respond('/l/content');
  await late;
  expect(file('l')?.fullSrc).toBeUndefined();
});

// Both events end the access through the message, whichever of them arrives.
it.each([
  ['MessageAttachmentRemoved', { orgId: 'org-1', chatFileId: 'l' }],
  ['TeamChatMessageDeleted', {}],
])('keeps a library file, but not its way through a message that is gone (%s)', async (type, fields) => {
  const { facade, push, requests, pass } = start();
  void facade.registerLibraryFile({ id: 'l', fileName: 'logo.png' }, 1, { messageId: 'm' });
  push(type, { chatId: 'c', messageId: 'm', ...fields });
  void facade.getFullSize('l');
  await pass();
  // A single request goes out, and null means that it carries no messageId.
  expect(requests('/l/content').map(({ request }) => request.params.get('messageId'))).toEqual([null]);
});

it('shows the new version of a document that is replaced while somebody waits for it, and drops a deleted one', async () => {
  const { facade, push, requests, file, pass } = start();
  const linked: ChatFile = { id: 'l', fileName: 'plan.pdf', mimeType: 'application/pdf' };
  void facade.registerLibraryFile(linked, 1);
  void facade.createFilePreview('l');
  await pass();
  void facade.registerLibraryFile(linked, 2);
  void facade.createFilePreview('l');
  await pass();
  // Answered in reverse, so that the old content arrives last and would win if the version weren't
  // checked.
  const [former, current] = requests('/l/content');
  current?.flush(new Blob(['new version']));
  former?.flush(new Blob(['old']));
  await pass();
  // "new version" has 11 bytes, "old" only 3.
  expect(file('l')?.generatedFile?.size).toBe(11);
  // The facade drops files whose library entry is no longer Available, so there has to be an entry
  // for the event to change.
  TestBed.inject(LibraryFileStore).seed([{ libraryFileId: 'l', status: 'Available' }]);
  push('LibraryFileChanged', { orgId: 'org-1', libraryFileId: 'l', isDeleted: true });
  await pass();
  expect(file('l')).toBeUndefined();
});

it('keeps a file that moves to the library until its linked copy can take its place', async () => {
  const { facade, push, requests, file, pass } = start();
  void facade.registerFile(PDF, PLACE);
  const change = { orgId: 'org-1', chatId: 'c', messageId: 'm', chatFileId: 'f', libraryFileId: 'l' };
  push('MessageAttachmentChanged', change);
  await pass();
  // The library hasn't answered yet, so the attachment must still be there for an open previewer.
  expect(file()).toBeDefined();
  const path = [{ id: 'guides', name: 'Guides' }];
  requests('/l')[0]?.flush({ id: 'l', fileName: 'plan.pdf', version: 1, path });
  await pass();
  expect(file()).toBeUndefined();
  expect(file('l')).toMatchObject({ messageId: 'm', isLibraryFile: true });

  // The folder is closed to this person.
  push('LibraryAccessChanged', { orgId: 'org-1', folderId: 'guides' });
  await pass();
  // The change of access makes the client ask for the entry again, and the 404 removes the linked
  // file.
  requests('/l')[0]?.flush(null, { status: 404, statusText: 'Not Found' });
  await pass();
  expect(file('l')).toBeUndefined();

  void facade.registerFile({ ...PDF, chatFileId: 'g' }, PLACE);
  push('MessageAttachmentChanged', { ...change, chatFileId: 'g', libraryFileId: 'secret' });
  await pass();
  requests('/secret')[0]?.flush(null, { status: 404, statusText: 'Not Found' });
  await pass();
  // Without access to the library file there is no linked copy, yet the attachment goes all the
  // same.
  expect([file('g'), file('secret')]).toEqual([undefined, undefined]);
});

it('drops what belongs to a chat or space that the person has been removed from', () => {
  const { facade, chatEvents } = start();
  const known = () => facade.files().map(({ id }) => id);
  // Each row holds a file id, its chat, its space and, for a thread, the parent channel.
  [
    ['f', 'c', 's'],
    ['in a thread', 'thread', 's', 'c'],
    ['g', 'd', 's'],
    ['h', 'e', 't'],
  ].forEach(([chatFileId = '', id = '', spaceId, parentChannelId]) => {
    const chat = { id, spaceId, parentChannelId };
    void facade.registerFile({ ...PICTURE, hasThumbnail: false, chatFileId }, { chat });
  });
  chatEvents.next({ type: 'RemovedFromChannel', payload: { channelId: 'c' } });
  // Leaving channel c also drops the file in the thread below it; g stays, as its chat d is
  // another one in the same space.
  expect(known()).toEqual(['g', 'h']);
  chatEvents.next({ type: 'RemovedFromSpace', payload: { spaceId: 's' } });
  expect(known()).toEqual(['h']);
});

it('says why a file is refused, and opens none as a page', async () => {
  const { facade, requests, pass, feedback } = start();
  const film = { ...PICTURE, chatFileId: 'film', fileName: 'film.webm', hasThumbnail: false };
  void facade.registerFile(film, PLACE);
  facade.getFullSize('film').catch(() => undefined);
  await pass();
  // The error body comes as a Blob, as the content would, and has to be read before its message
  // can be shown.
  const why = new Blob([JSON.stringify({ error_message: 'The film was deleted.' })]);
  requests('/files/film')[0]?.flush(why, { status: 404, statusText: 'No' });
  // Reading a Blob takes an unknown number of turns, so this waits for the toast itself.
  await vi.waitFor(() => expect(feedback.errors).toHaveLength(1));
  expect(feedback.errors[0]?.error).toMatchObject({ error: { error_message: 'The film was deleted.' } });

  void facade.getFullSize('film');
  await pass();
  // A blob URL of type text/html would open as a page and run its scripts with the app's origin.
  requests('/files/film')[0]?.flush(new Blob(['<script>'], { type: 'text/html' }));
  await pass();
  // The record says image/png and the response text/html, so the expected type can only come from
  // the name film.webm.
  expect(vi.mocked(URL.createObjectURL).mock.lastCall?.[0]).toMatchObject({ type: 'video/webm' });
});
