import { TestBed } from '@angular/core/testing';
import { HttpEventType } from '@angular/common/http';
import { NEVER } from 'rxjs';

import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { startSignedIn } from '@client/orgs/testing/signed-in-page';

import { HalvioFilesFacade } from '../halvio-files.facade';
import { UPLOAD_CHUNK_SIZE } from '../records/attachment-utils';

const CHAT = { id: 'c' };

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function start() {
  const page = startSignedIn([{ provide: HalvioFacade, useValue: { events: NEVER } }]);
  vi.spyOn(URL, 'createObjectURL').mockReturnValue('blob:own');
  vi.spyOn(URL, 'revokeObjectURL').mockReturnValue();
  const facade = TestBed.inject(HalvioFilesFacade);
  const fileOf = (name: string, size = 3) => new File([new Uint8Array(size)], name);
  const requests = (path: string) => page.http.match(({ url }) => url.endsWith(path));
  return { ...page, facade, fileOf, requests };
}

it('sends a large file in pieces side by side, and closes it when all are there', async () => {
  const { facade, fileOf, requests, pass, feedback } = start();
  const uploaded = facade.uploadFiles(CHAT, [fileOf('film.mp4', 4 * UPLOAD_CHUNK_SIZE)]);
  await pass();
  requests('/initiate')[0]?.flush({ fileId: 'f' });
  await expect(uploaded).resolves.toMatchObject([{ fileId: 'f' }]);
  const progress = () => facade.uploadState().map((upload) => upload.progress);
  expect(progress()).toEqual([0]);

  const pieces = requests('/f/chunks');
  expect(pieces).toHaveLength(3);
  pieces[1]?.event({ type: HttpEventType.UploadProgress, loaded: UPLOAD_CHUNK_SIZE / 2 });
  expect(progress()).toEqual([13]);
  pieces.forEach((piece) => piece.flush(null));
  await pass();
  expect(progress()).toEqual([75]);
  expect(requests('/finalize')).toEqual([]);
  requests('/f/chunks')[0]?.flush(null);
  await pass();
  requests('/finalize')[0]?.flush(null);
  await pass();
  expect(progress()).toEqual([]);
  expect(feedback.successes).toEqual(['File uploaded successfully']);
});

it('announces a picture with its size, read from its first bytes', async () => {
  const { facade, requests, pass } = start();
  const bitmap = new Uint8Array(26);
  bitmap.set([0x42, 0x4d]);
  bitmap.set([120], 18);
  bitmap.set([80], 22);
  void facade.uploadFiles(CHAT, [new File([bitmap], 'map.bmp'), new File([bitmap], 'map.txt')]);
  await pass();
  const announced = requests('/initiate').map(({ request }) => request.body);
  const map = { totalSize: 26, mimeType: '' };
  expect(announced).toHaveLength(2);
  expect(announced).toContainEqual({ ...map, fileName: 'map.bmp', width: 120, height: 80 });
  expect(announced).toContainEqual({ ...map, fileName: 'map.txt' });
});

it('goes on after an outage that lasts longer than its requests are repeated', async () => {
  const { facade, fileOf, requests, pass, isOnline, feedback } = start();
  void facade.uploadFiles(CHAT, [fileOf('notes.txt')]);
  await pass();
  requests('/initiate')[0]?.flush({ fileId: 'f' });
  await pass();
  isOnline.set(false);
  requests('/f/chunks')[0]?.error(new ProgressEvent('error'));
  await pass(60_000);
  expect(requests('/f/chunks')).toEqual([]);
  isOnline.set(true);
  await pass();
  requests('/f/chunks')[0]?.flush(null);
  await pass();
  expect(requests('/finalize')).toHaveLength(1);
  expect(feedback.errors).toEqual([]);
});

it('lets people leave the page when they have given up an upload during an outage', async () => {
  const { facade, fileOf, requests, pass, isOnline } = start();
  const asks = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  void facade.uploadFiles(CHAT, [fileOf('notes.txt')]);
  await pass();
  requests('/initiate')[0]?.flush({ fileId: 'f' });
  await pass();
  isOnline.set(false);
  requests('/f/chunks')[0]?.error(new ProgressEvent('error'));
  await pass(60_000);
  expect(asks()).toBe(true);
  facade.removeFile('f');
  await pass();
  expect(asks()).toBe(false);
});

it('goes on when only the service is away, also with the last request', async () => {
  const { facade, fileOf, requests, pass, feedback } = start();
  void facade.uploadFiles(CHAT, [fileOf('notes.txt')]);
  await pass();
  requests('/initiate')[0]?.flush({ fileId: 'f' });
  await pass();
  for (const path of ['/f/chunks', '/f/finalize']) {
    for (let second = 0; second < 120; second++) {
      requests(path)[0]?.flush(null, { status: 502, statusText: 'Away' });
      await pass(1000);
    }
    expect(facade.uploadState()).toHaveLength(1);
    await pass(8000);
    requests(path)[0]?.flush(null);
    await pass();
  }
  expect([facade.uploadState(), feedback.errors]).toEqual([[], []]);
});

it('leaves connections free for everything else, however many files are on their way', async () => {
  const { facade, fileOf, requests, pass } = start();
  for (const names of [['a', 'b', 'c', 'd'], ['e']]) {
    void facade.uploadFiles(
      CHAT,
      names.map((name) => fileOf(name, 2 * UPLOAD_CHUNK_SIZE)),
    );
    await pass();
    requests('/initiate').forEach((request, index) => request.flush({ fileId: names[index] }));
    await pass();
  }
  const pieces = requests('/chunks');
  expect(pieces).toHaveLength(3);
  pieces[0]?.flush(null);
  await pass();
  expect(requests('/chunks')).toHaveLength(1);
});

it('treats a file that can’t be closed like one with a lost piece', async () => {
  const { facade, fileOf, requests, pass, feedback } = start();
  const onError = vi.fn();
  const file = fileOf('notes.txt');
  void facade.uploadFiles(CHAT, [file], onError);
  await pass();
  requests('/initiate')[0]?.flush({ fileId: 'f' });
  await pass();
  requests('/f/chunks')[0]?.flush(null);
  await pass();
  requests('/finalize')[0]?.flush(null, { status: 400, statusText: 'No' });
  await pass();
  expect(facade.uploadState()).toEqual([]);
  expect(facade.fileMap().get('f')?.uploadStatus).toBe('InError');
  expect(onError).toHaveBeenCalledExactlyOnceWith(file);
  expect(feedback.errors).toMatchObject([{ message: 'File upload failed' }]);
});

it('tells the service that no more will come of a file that was changed', async () => {
  const { facade, fileOf, requests, pass, feedback } = start();
  void facade.uploadFiles(CHAT, [fileOf('notes.txt')]);
  await pass();
  vi.spyOn(Blob.prototype, 'arrayBuffer').mockRejectedValue(new DOMException('', 'NotReadableError'));
  requests('/initiate')[0]?.flush({ fileId: 'f' });
  await pass();
  requests('/f/finalize')[0]?.flush(null);
  await pass();
  expect(facade.fileMap().get('f')?.uploadStatus).toBe('InError');
  expect(feedback.errors).toEqual([{ message: 'File upload failed', error: 'The file was changed.' }]);
});

it('keeps the files that could start, and counts on behind those that are on their way', async () => {
  const { facade, fileOf, requests, pass, feedback } = start();
  const first = facade.uploadFiles(CHAT, [fileOf('a.txt'), fileOf('b.txt')]);
  await pass();
  const [a, b] = requests('/initiate');
  a?.flush(null, { status: 400, statusText: 'No' });
  b?.flush({ fileId: 'b' });
  await expect(first).resolves.toMatchObject([{ fileId: 'b' }]);
  expect(feedback.errors).toMatchObject([{ message: 'Failed to upload a.txt' }]);

  void facade.uploadFiles(CHAT, [fileOf('c.txt')]);
  await pass();
  requests('/initiate')[0]?.flush({ fileId: 'c' });
  await pass();
  expect(facade.uploadState().map(({ id, index }) => [id, index])).toEqual([
    ['b', 1],
    ['c', 2],
  ]);
});

it('shows the file of an announcement until the service has made its preview', async () => {
  const { facade, fileOf, requests, pass, bus } = start();
  const push = (type: string, fields: object) =>
    bus.publish('MessageReceived', { type, announcementFileId: 'f', ...fields });
  void facade.uploadAnnouncementFiles([fileOf('plan.docx')]);
  await pass();
  requests('announcements/files/initiate')[0]?.flush({ fileId: 'f' });
  await pass();
  requests('announcements/files/f/chunks')[0]?.flush(null);
  await pass();
  requests('announcements/files/f/finalize')[0]?.flush(null);
  await pass();
  push('AnnouncementFileUploadCompleted', {
    announcementFile: { id: 'f', fileName: 'plan.docx', previewStatus: 'Processing' },
  });
  expect(facade.uploadState()).toMatchObject([{ progress: 100, previewStatus: 'Processing' }]);
  push('AnnouncementFilePreviewStatusUpdated', { previewStatus: 'Ready' });
  expect(facade.uploadState()).toEqual([]);
});

it('ends without a word when its message is deleted', async () => {
  const { facade, fileOf, requests, pass, bus, feedback } = start();
  void facade.uploadFiles(CHAT, [fileOf('film.mp4', 2 * UPLOAD_CHUNK_SIZE)]);
  await pass();
  requests('/initiate')[0]?.flush({ fileId: 'f' });
  await pass();
  const pieces = requests('/f/chunks');
  void facade.registerFile({ chatFileId: 'f', fileName: 'film.mp4' }, { chat: CHAT, messageId: 'm' });
  bus.publish('MessageReceived', { type: 'TeamChatMessageDeleted', chatId: 'c', messageId: 'm' });
  await pass(20_000);
  expect(pieces.map(({ cancelled }) => cancelled)).toEqual([true, true]);
  expect([...requests('/chunks'), ...requests('/finalize')]).toEqual([]);
  expect([facade.uploadState(), feedback.errors]).toEqual([[], []]);
});

it('ends with the session, so that no piece goes out in another org', async () => {
  const { facade, fileOf, requests, pass, bus, feedback } = start();
  void facade.uploadFiles(CHAT, [fileOf('film.mp4', 4 * UPLOAD_CHUNK_SIZE)]);
  await pass();
  requests('/initiate')[0]?.flush({ fileId: 'f' });
  await pass();
  const pieces = requests('/f/chunks');
  bus.publish('ResetData');
  await pass(20_000);
  expect(pieces.map(({ cancelled }) => cancelled)).toEqual([true, true, true]);
  expect([...requests('/chunks'), ...requests('/finalize')]).toEqual([]);
  expect(facade.uploadState()).toEqual([]);
  expect(feedback.errors).toEqual([{ message: 'File upload ended', error: 'film.mp4' }]);
});
