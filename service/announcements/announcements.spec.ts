import { afterAll, beforeAll, expect, it } from 'vitest';

import type { Announcement } from '@common/protocol/chat-records';

import { uploadFile } from '../chat/files/testing';
import { TestPerson } from '../chat/testing';
import { RunningService } from '../service';
import { PIXEL, startForTest } from '../testing';

let service: RunningService;
let ann: TestPerson;
let mara: TestPerson;
let guest: TestPerson;

beforeAll(async () => {
  service = await startForTest();
  [ann, mara] = await TestPerson.signInAll(service, 'ann', 'mara');
  guest = await TestPerson.signIn(service, 'oskar@lindaudit.example');
});
afterAll(() => service.close());

const PATH = 'api/v1/announcements';
const written = (text: string, fields: object = {}) => ({
  name: 'Summer party',
  body: [{ type: 'TextMessageBlock', text }],
  sendToPrimaryUsersOnly: true,
  fileIds: [],
  ...fields,
});
const send = (person: TestPerson, method: string, path: string, body?: unknown) =>
  person.caller.send(method, `${PATH}${path}`, body);
const create = async (body: object) =>
  (await send(ann, 'POST', '', body)).headers.get('Location')?.split('/').pop() ?? '';
const idsFor = async (person: TestPerson) =>
  (await person.caller.get<Announcement[]>(PATH)).map(({ id }) => id);

/** The announcement in the newest message that the org's own persona has written to somebody. */
async function shownTo(person: TestPerson): Promise<readonly Announcement[] | undefined> {
  const { message } =
    person.heardOf('MessagePostedV2').findLast((event) => event.message.announcements) ?? {};
  return message && (await person.newest(`internalchats/${message.chatId}`)).announcements;
}

it('reaches each teammate once it is published, follows changes, and leaves nothing when it is deleted', async () => {
  const fileId = await uploadFile(ann.caller, `${service.url}/${PATH}`, 'tent.png', PIXEL);
  await expect
    .poll(() => ann.heardOf('AnnouncementFileUploadCompleted'))
    .toMatchObject([{ announcementFileId: fileId, announcementFile: { hasThumbnail: true } }]);
  const id = await create(written('On Friday', { fileIds: [fileId] }));

  // A draft is its authors' own.
  expect(await idsFor(mara)).toEqual([]);
  expect((await send(mara, 'GET', `/files/${fileId}`)).status).toBe(404);
  for (const [method, path] of [
    ['POST', ''],
    ['PUT', `/${id}`],
    ['POST', `/${id}/publish`],
    ['DELETE', `/${id}`],
    ['POST', '/files/initiate'],
  ] as const) {
    expect((await send(mara, method, path, written('Mine'))).status).toBe(403);
  }

  expect((await send(ann, 'POST', `/${id}/publish`)).status).toBe(204);
  expect((await send(ann, 'POST', `/${id}/publish`)).status).toBe(400);
  await expect
    .poll(() => mara.heardOf('MessagePostedV2')[0]?.message.announcements)
    .toMatchObject([{ id, status: 'Published', attachments: [{ chatFileId: fileId }] }]);
  expect(await idsFor(mara)).toEqual([id]);
  expect((await send(mara, 'GET', `/thumb/${fileId}`)).status).toBe(200);
  const { chatId = '' } = mara.heardOf('MessagePostedV2')[0]?.message ?? {};
  const chat = `api/v1/orgs/[org]/internalchats/${chatId}`;
  const found = await mara.caller.send('POST', 'api/v1/orgs/[org]/search/files', {
    searchText: 'tent',
    includeDms: true,
  });
  expect(await found.json()).toMatchObject({ results: [{ channelId: chatId, chatFile: { id: fileId } }] });
  expect(await mara.caller.get(`${chat}/files`)).toMatchObject({
    items: [{ chatFile: { id: fileId, isAnnouncementFile: true } }],
  });
  expect((await mara.caller.send('GET', `${chat}/thumb/${fileId}`)).status).toBe(200);
  expect(mara.heardOf('AnnouncementCreated')).toEqual([]);
  expect(mara.heardOf('AnnouncementUpdated')[0]?.announcement.name).toBeUndefined();

  await send(ann, 'PUT', `/${id}`, written('On Saturday', { fileIds: [fileId] }));
  expect(await shownTo(mara)).toMatchObject([{ body: [{ text: 'On Saturday' }] }]);

  await send(ann, 'DELETE', `/${id}`);
  await expect
    .poll(() => mara.heardOf('AnnouncementUpdated').at(-1)?.announcement)
    .toMatchObject({ id, status: 'Deleted', body: [] });
  await expect
    .poll(() => mara.heardOf('InternalChatReadInformationUpdated').at(-1)?.unreadMessageCount)
    .toBe(0);
  expect(mara.heardOf('TeamChatMessageDeleted')).toEqual([]);
  await expect
    .poll(() => service.context.db.get(`SELECT 1 FROM messages WHERE record LIKE '%' || ? || '%'`, id))
    .toBeUndefined();
  expect([await idsFor(ann), (await send(ann, 'GET', `/files/${fileId}`)).status]).toEqual([[], 404]);
});

it('goes to guests only if it is meant for them', async () => {
  const publish = async (text: string, sendToPrimaryUsersOnly: boolean) => {
    const id = await create(written(text, { sendToPrimaryUsersOnly }));
    await send(ann, 'POST', `/${id}/publish`);
    await expect.poll(async () => (await shownTo(mara))?.[0]?.id).toBe(id);
    return id;
  };
  await publish('For us', true);
  const forAll = await publish('For all', false);
  await expect.poll(() => idsFor(guest)).toEqual([forAll]);
  await expect.poll(async () => (await shownTo(guest))?.[0]?.id).toBe(forAll);
});

it('refuses files of others and what says nothing', async () => {
  const fileId = await uploadFile(ann.caller, `${service.url}/${PATH}`, 'a.txt', Buffer.from('a'));
  await create(written('One', { fileIds: [fileId] }));
  for (const body of [
    written(' '),
    written('Two', { fileIds: [fileId] }),
    { ...written('Three'), name: '' },
  ]) {
    expect((await send(ann, 'POST', '', body)).status).toBe(400);
  }
});
