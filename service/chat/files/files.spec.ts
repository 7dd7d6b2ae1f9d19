import sharp from 'sharp';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';

import type { ChannelFilesPage } from '@common/protocol/channel-file-records';
import type { ChatMessage } from '@common/protocol/chat-records';

import { RunningService } from '../../service';
import { PIXEL, startForTest } from '../../testing';
import { TestPerson } from '../testing';
import { sendChunk, uploadFile } from './testing';

let service: RunningService;
let ann: TestPerson;
let ben: TestPerson;
let mara: TestPerson;
let spaceId: string;
let channel: string;

beforeAll(async () => {
  service = await startForTest();
  [ann, ben, mara] = await TestPerson.signInAll(service, 'ann', 'ben', 'mara');
  spaceId = await ann.makeSpace('Files', ben, mara);
  channel = await ann.makeChannel(spaceId, { memberUserIds: [ben.userId, mara.userId] });
});
afterAll(() => service.close());

const get = (person: TestPerson, path: string) => person.caller.send('GET', `api/v1/orgs/[org]/${path}`);

const initiate = (person: TestPerson, fileName: string, totalSize: number, chat = channel) =>
  person.caller.send('POST', `api/v1/orgs/[org]/${chat}/files/initiate`, {
    fileName,
    totalSize,
    mimeType: '',
  });

const idIn = async (answer: Promise<Response>) =>
  ((await (await answer).json()) as { fileId: string }).fileId;

const chatPath = (person: TestPerson) => `${service.url}/api/v1/orgs/${person.caller.orgId}/${channel}`;
const sendPiece = (person: TestPerson, fileId: string, index: number, bytes: Uint8Array) =>
  sendChunk(person.caller, chatPath(person), fileId, index, bytes);
const upload = (person: TestPerson, fileName: string, bytes: Uint8Array) =>
  uploadFile(person.caller, chatPath(person), fileName, bytes);

/** What the service has found out about it. */
const reportOn = (person: TestPerson, fileId: string) =>
  expect.poll(
    () => person.heardOf('FileUploadCompleted').find(({ chatFileId }) => chatFileId === fileId)?.chatFile,
  );

it('brings a file to everybody, though its message was sent before its last piece', async () => {
  const fileId = await idIn(initiate(ann, 'Übersicht.png', PIXEL.length));
  expect((await sendPiece(ben, fileId, 0, PIXEL)).status).toBe(403);
  await sendPiece(ann, fileId, 1, PIXEL.subarray(40));
  expect((await ann.post(channel, '', { fileIds: [fileId] })).status).toBe(204);
  expect((await ben.newest(channel)).attachments).toMatchObject([{ uploadStatus: 'InProgress' }]);

  await sendPiece(ann, fileId, 0, PIXEL.subarray(0, 40));
  const finalize = () => ann.send('POST', `${channel}/files/${fileId}/finalize`, null);
  await finalize();
  await reportOn(ben, fileId).toMatchObject({
    fileName: 'Übersicht.png',
    uploadStatus: 'Completed',
    hasThumbnail: true,
    width: 1,
  });
  // Whoever has lost the answer asks again.
  expect((await finalize()).status).toBe(204);
  const message: ChatMessage = await ben.newest(channel);
  expect(message.attachments).toMatchObject([{ chatFileId: fileId, uploadStatus: 'Completed', height: 1 }]);
  const content = await get(ben, `${channel}/files/${fileId}?intent=view`);
  expect(Buffer.from(await content.arrayBuffer()).equals(PIXEL)).toBe(true);

  const { items } = await ben.get<ChannelFilesPage>(`${channel}/files`, { limit: '50', q: 'ÜBER' });
  expect(items).toMatchObject([{ chatFile: { id: fileId }, messageId: message.id }]);
});

describe('what a file shows of itself', () => {
  const silence = () => {
    const header = Buffer.from('RIFF----WAVEfmt ------------------------data----', 'latin1');
    header.writeUInt32LE(36 + 16_000, 4);
    [16, 65_537, 8000, 8000, 524_289, 0].forEach((value, index) =>
      header.writeUInt32LE(value, 16 + index * 4),
    );
    header.write('data', 36, 'latin1');
    header.writeUInt32LE(16_000, 40);
    return Buffer.concat([header.subarray(0, 44), Buffer.alloc(16_000, 128)]);
  };
  /** A page with a picture that is as wide and high as this says. */
  const page = (side: number) => () =>
    Buffer.from(
      `%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 100]/Resources<</XObject<</P 4 0 R>>>>/Contents 5 0 R>>endobj
4 0 obj<</Subtype/Image/Width ${side}/Height ${side}/ColorSpace/DeviceGray/BitsPerComponent 8/Length 1>>stream
0
endstream
endobj
5 0 obj<</Length 5>>stream
/P Do
endstream
endobj
trailer<</Root 1 0 R>>`,
    );
  const drawn = (width: number, height: number) =>
    sharp({ create: { width, height, channels: 3, background: 'teal' } });
  const photo = () => drawn(1200, 800).jpeg().withMetadata({ orientation: 6 }).toBuffer();
  const vast = () => Buffer.from('UklGRh4AAABXRUJQVlA4TBEAAAAvf/6fDwdQ1c70rv+BiOh/AAA=', 'base64');

  it.each([
    [
      'photo.jpg',
      photo,
      { width: 800, height: 1200, hasThumbnail: true, thumbnailWidth: 320, thumbnailHeight: 480 },
    ],
    ['plan.pdf', page(1), { previewStatus: 'Ready', thumbnailWidth: 480, thumbnailHeight: 240 }],
    // What would take hundreds of megabytes to draw has no thumbnail. Most PNG and JPEG files are read in strips.
    ['vast.pdf', page(8000), { previewStatus: 'Ready', hasThumbnail: false }],
    ['vast.webp', vast, { hasThumbnail: false }],
    ['poster.png', () => drawn(8000, 8000).png().toBuffer(), { width: 8000, thumbnailWidth: 480 }],
    ['birds.wav', silence, { mimeType: 'audio/wav', videoDurationInSeconds: 2, hasThumbnail: false }],
    ...['text.png', 'text.pdf', 'text.mp4', 'text.mp3'].map(
      (name) =>
        [
          name,
          () => Buffer.from('#EXTM3U\n/etc/passwd'),
          { hasThumbnail: false, previewStatus: 'None' },
        ] as const,
    ),
  ] as const)('%s', async (name, make, expected) => {
    const fileId = await upload(ann, name, await make());
    await reportOn(ann, fileId).toMatchObject(expected);
    const { status } = await get(ann, `${channel}/thumb/${fileId}`);
    expect(status).toBe('thumbnailWidth' in expected ? 200 : 404);
  });
});

describe('who may do what with files', () => {
  const contentOf = async (person: TestPerson, fileId: string) =>
    (await get(person, `${channel}/files/${fileId}`)).status;

  it('uploads only where one may post', async () => {
    const quiet = await ann.makeChannel(spaceId, { memberUserIds: [ben.userId] });
    await ann.send('PATCH', quiet, { groupsThatCanPost: 'AdminsAndModerators' });
    expect((await initiate(ben, 'a.txt', 1, quiet)).status).toBe(403);
    expect((await initiate(ann, 'a.txt', 1, quiet)).status).toBe(200);
  });

  it('keeps a file to its uploader until a message carries it', async () => {
    const fileId = await upload(ann, 'notes.txt', Buffer.from('secret'));
    await reportOn(ann, fileId).toBeDefined();
    expect([await contentOf(ann, fileId), await contentOf(ben, fileId)]).toEqual([200, 404]);
    await ann.post(channel, 'Here', { fileIds: [fileId] });
    expect(await contentOf(ben, fileId)).toBe(200);
    expect(ben.heardOf('FileUploadCompleted').map(({ chatFileId }) => chatFileId)).not.toContain(fileId);
  });

  it('lets authors and admins remove a file, through the message that carries it', async () => {
    const fileIds = [
      await upload(ben, 'one.txt', Buffer.from('1')),
      await upload(ben, 'two.txt', Buffer.from('2')),
    ];
    await ben.post(channel, 'Somebody else writes', {});
    const other = await ben.newest(channel);
    await ben.post(channel, '', { fileIds });
    const { id } = await ben.newest(channel);
    const remove = async (person: TestPerson, messageId: string, fileId = '') =>
      (await person.send('DELETE', `${channel}/messages/${messageId}/attachments/${fileId}`)).status;

    expect(await remove(mara, id, fileIds[0])).toBe(403);
    expect(await remove(ben, other.id, fileIds[0])).toBe(404);
    expect(await remove(ann, id, fileIds[0])).toBe(204);
    expect(await remove(ben, id, fileIds[0])).toBe(404);
    expect((await ben.newest(channel)).attachments).toMatchObject([{ fileName: 'two.txt' }]);
    // The message has nothing else to show.
    expect(await remove(ben, id, fileIds[1])).toBe(204);
    expect((await ben.newest(channel)).id).toBe(other.id);
    await expect.poll(() => mara.heardOf('MessageAttachmentRemoved').length).toBe(2);
    await expect.poll(() => mara.heardOf('TeamChatMessageDeleted')).toMatchObject([{ messageId: id }]);
  });

  it('removes nothing from an archived conversation', async () => {
    const old = await ann.makeChannel(spaceId);
    await ann.post(old, 'Bye');
    const { id } = await ann.newest(old);
    await ann.send('POST', `${old}/archive`);
    expect((await ann.send('DELETE', `${old}/messages/${id}/attachments/x`)).status).toBe(400);
  });
});

it('reports a file that never arrived whole, and leaves it out of the lists', async () => {
  const fileId = await idIn(initiate(ann, 'half.png', PIXEL.length));
  await sendPiece(ann, fileId, 0, PIXEL.subarray(0, 40));
  await ann.post(channel, 'Half', { fileIds: [fileId] });
  await ann.send('POST', `${channel}/files/${fileId}/finalize`, null);
  await expect.poll(() => ben.heardOf('FileUploadError')[0]?.chatFileId).toBe(fileId);
  expect((await get(ann, `${channel}/files/${fileId}`)).status).toBe(404);
  expect((await ben.get<ChannelFilesPage>(`${channel}/files`, { q: 'half' })).items).toEqual([]);
});

it('takes up after a restart what clients and the service itself had left unfinished', async () => {
  const { db } = service.context;
  const [abandoned, recent, whole, unused] = await Promise.all(
    ['abandoned.png', 'recent.png', 'whole.png', 'unused.png'].map(async (name) => {
      const fileId = await idIn(initiate(ann, name, PIXEL.length));
      await sendPiece(ann, fileId, 0, /whole|unused/.test(name) ? PIXEL : PIXEL.subarray(0, 40));
      return fileId;
    }),
  );
  await ann.send('POST', `${channel}/files/${unused}/finalize`, null);
  await reportOn(ann, unused ?? '').toBeDefined();
  await ann.post(channel, 'Files', { fileIds: [abandoned, recent, whole] });
  const touch = (fileId: string | undefined, daysAgo: number) =>
    db.run(
      'UPDATE chat_files SET touched_at = ? WHERE id = ?',
      new Date(Date.now() - daysAgo * 24 * 60 * 60_000).toISOString(),
      fileId ?? '',
    );
  touch(abandoned, 0.01);
  touch(unused, 31);

  const restarted = await startForTest({ copyOf: service });
  try {
    const again = await TestPerson.signIn(restarted, 'ben@northwind.example');
    await expect
      .poll(async () => (await again.newest(channel)).attachments?.map(({ uploadStatus }) => uploadStatus))
      .toEqual(['InError', 'InProgress', 'Completed']);
    const left = restarted.context.db.all<{ content_id: string }>(
      'SELECT DISTINCT content_id FROM content_chunks',
    );
    const ids = left.map(({ content_id }) => content_id);
    expect([abandoned, recent, whole, unused].map((id) => ids.includes(id ?? ''))).toEqual([
      false,
      true,
      true,
      false,
    ]);
  } finally {
    await restarted.close();
  }
});
