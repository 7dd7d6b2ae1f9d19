import type { ChannelFilesPage } from '@client/core/records/channel-file-records';
import type { ChatMessage } from '@client/core/records/chat-records';
import { afterAll, beforeAll, expect, it } from 'vitest';

import { RunningService, startService } from '../../service';
import { PIXEL } from '../../testing';
import { TestPerson } from '../testing';

let service: RunningService;
let ann: TestPerson;
let ben: TestPerson;
let channel: string;

beforeAll(async () => {
  service = await startService({ port: 0, data: 'memory' });
  ann = await TestPerson.signIn(service, 'ann@northwind.example');
  ben = await TestPerson.signIn(service, 'ben@northwind.example');
  const { id } = await ann.send('POST', 'spaces', { name: 'Files' });
  await ann.send('POST', `spaces/${id}/memberships`, { userIdsToAdd: [ben.userId] });
  channel = await ann.makeChannel(id, { memberUserIds: [ben.userId] });
});
afterAll(() => service.close());

const request = (person: TestPerson, method: string, path: string, body?: FormData) =>
  fetch(`${service.url}/api/v1/orgs/${person.caller.orgId}/${channel}/${path}`, {
    method,
    headers: { Authorization: `Bearer ${person.caller.token}` },
    body,
  });

async function initiate(person: TestPerson, fileName: string, totalSize: number): Promise<string> {
  const answer = await person.caller.send('POST', `api/v1/orgs/[org]/${channel}/files/initiate`, {
    fileName,
    totalSize,
    mimeType: 'image/png',
  });
  return ((await answer.json()) as { fileId: string }).fileId;
}

function sendChunk(person: TestPerson, fileId: string, index: number, bytes: Uint8Array<ArrayBuffer>) {
  const form = new FormData();
  form.set('chunkIndex', String(index));
  form.set('chunk', new Blob([bytes]));
  return request(person, 'POST', `files/${fileId}/chunks`, form);
}

it('brings a file to everybody, though its message was sent before its last piece', async () => {
  const fileId = await initiate(ann, 'Übersicht.png', PIXEL.length);
  expect((await sendChunk(ben, fileId, 0, Buffer.from(PIXEL))).status).toBe(403);
  await sendChunk(ann, fileId, 1, Buffer.from(PIXEL.subarray(40)));
  expect((await ann.post(channel, '', { fileIds: [fileId] })).status).toBe(204);
  expect((await ben.newest(channel)).attachments).toMatchObject([{ uploadStatus: 'InProgress' }]);

  await sendChunk(ann, fileId, 0, Buffer.from(PIXEL.subarray(0, 40)));
  await ann.send('POST', `${channel}/files/${fileId}/finalize`, null);
  await expect
    .poll(() => ben.heardOf('FileUploadCompleted')[0]?.chatFile)
    .toMatchObject({
      fileName: 'Übersicht.png',
      uploadStatus: 'Completed',
      hasThumbnail: true,
      width: 1,
    });
  const message: ChatMessage = await ben.newest(channel);
  expect(message.attachments).toMatchObject([{ chatFileId: fileId, uploadStatus: 'Completed', height: 1 }]);
  const content = await request(ben, 'GET', `files/${fileId}?intent=view`);
  expect(Buffer.from(await content.arrayBuffer()).equals(PIXEL)).toBe(true);

  const listed = () => ben.get<ChannelFilesPage>(`${channel}/files`, { limit: '50', q: 'ÜBER' });
  expect((await listed()).items).toMatchObject([{ chatFile: { id: fileId }, messageId: message.id }]);
  const attachment = `${channel}/messages/${message.id}/attachments/${fileId}`;
  expect((await ben.send('DELETE', attachment)).status).toBe(403);
  await ann.send('DELETE', attachment);
  expect((await listed()).items).toEqual([]);
  await expect.poll(() => ben.heardOf('MessageAttachmentRemoved')).toHaveLength(1);
});

it('reports a file that never arrived whole', async () => {
  const fileId = await initiate(ann, 'half.png', PIXEL.length);
  await sendChunk(ann, fileId, 0, Buffer.from(PIXEL.subarray(0, 40)));
  await ann.send('POST', `${channel}/files/${fileId}/finalize`, null);
  await expect.poll(() => ben.heardOf('FileUploadError')[0]?.chatFileId).toBe(fileId);
  expect((await request(ann, 'GET', `files/${fileId}`)).status).toBe(404);
});
