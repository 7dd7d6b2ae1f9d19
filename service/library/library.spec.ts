import { afterAll, beforeAll, describe, expect, it } from 'vitest';

import type { ChannelFilesPage } from '@common/protocol/channel-file-records';
import type { ChatMessage, Space } from '@common/protocol/chat-records';
import type {
  LibraryFileDetail,
  LibraryFolderAccess,
  LibrarySearchResults,
  StartedLibraryUpload,
} from '@common/protocol/library-records';
import type { RecentSearchSummary } from '@common/protocol/search-records';

import { uploadFile } from '../chat/files/testing';
import { TestPerson, idOf } from '../chat/testing';
import { RunningService } from '../service';
import { PIXEL, TestCaller, startForTest } from '../testing';
import { LIBRARY, addFolder, addLibraryFile, listing, sendLibraryChunk } from './testing';

const TEXT = Buffer.from('plain');
const NOBODY = { spaceIds: [], channelIds: [], userGroupIds: [], userIds: [] };
const SECRET = 'salaries-2031.txt';

let service: RunningService;
/** An owner, an admin and a member. */
let owner: TestPerson;
let admin: TestPerson;
let member: TestPerson;
let spaceId: string;

beforeAll(async () => {
  service = await startForTest();
  [owner, admin, member] = await TestPerson.signInAll(service, 'ann', 'ben', 'lars');
  spaceId = (await owner.get<Space[]>('spaces'))[0]?.id ?? '';
});
afterAll(() => service.close());

const add = (by: TestPerson, name: string, folderId: string | null = null, onConflict?: string) =>
  addLibraryFile(by.caller, service.url, name, TEXT, { folderId, onConflict });

const limit = (by: TestPerson, folderId: string, access: Partial<LibraryFolderAccess> | null) =>
  by.caller.send('PUT', `${LIBRARY}/folders/${folderId}/access`, {
    access: access && { audienceType: 'Specific', ...NOBODY, ...access },
  });

const codeOf = async (answer: Promise<Response>) => {
  const response = await answer;
  const body = response.ok ? {} : ((await response.json()) as { code?: string });
  return [response.status, body.code];
};

const statuses = (by: TestCaller, requests: readonly (readonly [string, string, unknown?])[]) =>
  Promise.all(
    requests.map(async ([method, path, body]) => (await by.send(method, `${LIBRARY}/${path}`, body)).status),
  );

describe('a folder that only its owner may see', () => {
  let folderId: string;
  let innerId: string;
  let fileId: string;
  const requests = (folder: string, file: string) =>
    [
      ['GET', `folders/${folder}`],
      ['GET', `folders/${folder}/items`],
      ['GET', `folders/${folder}/linkedCopies`],
      ['GET', `files/${file}`],
      ['GET', `files/${file}/content?intent=view`],
      ['GET', `files/${file}/thumb`],
      ['GET', `files/${file}/preview`],
      ['POST', `files/${file}/recordAccess`, { intent: 'view' }],
      ['PATCH', `files/${file}`, { fileName: 'mine.txt' }],
      ['PATCH', `folders/${folder}`, { name: 'Mine' }],
      ['PUT', `folders/${folder}/access`, { access: null }],
      ['DELETE', `files/${file}`],
      ['DELETE', `folders/${folder}`],
      ['POST', 'folders', { name: 'New', parentFolderId: folder }],
      ['POST', 'files/initiate', { fileName: 'a.txt', totalSize: 1, folderId: folder, onConflict: 'Fail' }],
    ] as const;

  beforeAll(async () => {
    folderId = await addFolder(owner.caller, 'Board');
    innerId = await addFolder(owner.caller, 'Pay', folderId);
    fileId = await add(owner, SECRET, innerId);
    expect((await limit(owner, folderId, { userIds: [owner.userId] })).status).toBe(204);
  });

  it.each(['admin', 'member'] as const)('is for the %s like one that does not exist', async (who) => {
    const { caller } = { admin, member }[who];
    const made = await statuses(caller, requests('no-such-folder', 'no-such-file'));
    expect(await statuses(caller, requests(innerId, fileId))).toEqual(made);
    expect(new Set(made)).toEqual(new Set([404]));
    const seen = JSON.stringify([
      await listing(caller),
      await caller.get(`${LIBRARY}/folders`),
      await (await caller.send('POST', `${LIBRARY}/search`, { searchText: 'salar', top: 10 })).json(),
    ]);
    expect(seen).not.toMatch(/Board|Pay|salaries/);
  });

  it('keeps the name of a shared file from everybody else, wherever it shows', async () => {
    const channel = await owner.makeChannel(spaceId, { memberUserIds: [admin.userId] });
    const body = [{ type: 'TextMessageBlock', text: '' }];
    const posted = await owner.send('POST', `${channel}/messages`, { body, libraryFileIds: [fileId] });
    expect(posted.status).toBe(204);
    const message = await admin.newest(channel);
    expect(message.attachments).toMatchObject([{ libraryFileId: fileId, fileName: '' }]);
    await admin.send('POST', `${channel}/messages/${message.id}/pin`, {});
    await expect.poll(() => admin.heardOf('MessagePostedV2').length).toBeGreaterThan(0);
    const search = { searchText: 'salaries', spaceIds: [spaceId], includeDms: true };
    const found = await admin.caller.send('POST', 'api/v1/orgs/[org]/search/files', search);
    const read = await Promise.all([
      admin.get(`${channel}/pinnedmessages`),
      admin.get(`${channel}/files`),
      admin.get(`${channel}/files`, { q: 'salaries' }),
      admin.get('search/recents/summary'),
      found.json(),
    ]);
    expect(JSON.stringify([read, admin.heard])).not.toContain(SECRET);
    expect(read[2]).toMatchObject({ items: [] });
    expect(read[4]).toMatchObject({ totalCount: 0 });
    const throughMessage = `files/${fileId}/content?messageId=${message.id}`;
    expect(await statuses(admin.caller, [['GET', throughMessage]])).toEqual([404]);
    expect(await statuses(owner.caller, [['GET', throughMessage]])).toEqual([200]);
    const own = await owner.get<ChannelFilesPage>(`${channel}/files`, { q: 'SALARIES' });
    expect(own.items).toMatchObject([{ chatFile: null, libraryFile: { fileName: SECRET } }]);
    const ownSearch = await owner.caller.send('POST', 'api/v1/orgs/[org]/search/files', search);
    expect(await ownSearch.json()).toMatchObject({
      totalCount: 1,
      results: [{ messageId: message.id, libraryFile: { fileName: SECRET } }],
    });
    const recent = await owner.get<RecentSearchSummary>('search/recents/summary');
    expect(recent.sentFiles).toMatchObject([{ messageId: message.id, libraryFile: { fileName: SECRET } }]);
    const [shared] = (await owner.newest(channel)).attachments ?? [];
    expect(shared?.libraryFile).toMatchObject({ status: 'Available', fileName: SECRET });
    // Nobody shares what they can't see.
    expect((await admin.post(channel, 'look', { libraryFileIds: [fileId] })).status).toBe(400);
  });

  it('is changed without anybody else hearing of it', async () => {
    const [hiddenId, openId] = [
      await addFolder(owner.caller, 'Bonus', innerId),
      await addFolder(owner.caller, 'Menus'),
    ];
    await add(owner, 'bonus.txt', hiddenId);
    await add(owner, 'menu.txt', openId);
    const haveHeardOf = (id: string) => [owner, admin].map(({ heard }) => JSON.stringify(heard).includes(id));
    await expect.poll(() => haveHeardOf(openId)).toEqual([true, true]);
    expect(haveHeardOf(hiddenId)).toEqual([true, false]);
  });

  it('is not deleted by somebody who does not see all of it', async () => {
    const outerId = await addFolder(owner.caller, 'Outer');
    const hiddenId = await addFolder(owner.caller, 'Hidden', outerId);
    await limit(owner, hiddenId, { userIds: [owner.userId] });
    const remove = () => admin.caller.send('DELETE', `${LIBRARY}/folders/${outerId}`);
    expect(await codeOf(remove())).toEqual([409, 'ContainsRestrictedItems']);
  });
});

it('lets members read everything that is open, and change nothing', async () => {
  const folderId = await addFolder(admin.caller, 'Open');
  const fileId = await add(admin, 'open.txt', folderId);
  expect((await listing(member.caller, folderId)).canManage).toBe(false);
  expect(
    await statuses(member.caller, [
      ['GET', `files/${fileId}/content`],
      ['PATCH', `files/${fileId}`, { fileName: 'other.txt' }],
      ['DELETE', `files/${fileId}`],
      ['DELETE', `folders/${folderId}`],
      ['POST', 'folders', { name: 'Mine', parentFolderId: null }],
      ['POST', 'files/initiate', { fileName: 'a.txt', totalSize: 1, folderId, onConflict: 'Fail' }],
    ]),
  ).toEqual([200, 403, 403, 403, 403, 403]);
});

it('follows the members of a channel that a rule names', async () => {
  const channel = await owner.makeChannel(spaceId, { memberUserIds: [admin.userId, member.userId] });
  const folderId = await addFolder(owner.caller, 'Channel only');
  await limit(owner, folderId, { channelIds: [idOf(channel)] });
  const sees = async () => (await listing(member.caller)).folders.some(({ id }) => id === folderId);
  expect(await sees()).toBe(true);
  const heard = () => JSON.stringify(member.heard).split('LibraryAccessChanged').length;
  await expect.poll(heard).toBeGreaterThan(1);
  const before = heard();
  await owner.send('DELETE', `${channel}/memberships/${member.userId}`);
  expect(await sees()).toBe(false);
  await expect.poll(heard).toBeGreaterThan(before);
});

it('accepts in a rule only what the manager knows, besides what it named before', async () => {
  const hidden = idOf(await owner.makeChannel(spaceId));
  const folderId = await addFolder(owner.caller, 'Ruled');
  const rules = [
    [{}, [422, 'EmptyAudience']],
    [{ channelIds: [hidden] }, [422, 'InvalidAudience']],
    [{ userIds: [owner.userId] }, [422, 'ExcludesSelf']],
    [{ userIds: [admin.userId] }, [204, undefined]],
  ] as const;
  for (const [access, expected] of rules) {
    expect(await codeOf(limit(admin, folderId, access))).toEqual(expected);
  }
  await limit(owner, folderId, { channelIds: [hidden], userIds: [admin.userId] });
  const wider = { channelIds: [hidden], userIds: [admin.userId, member.userId] };
  expect(await codeOf(limit(admin, folderId, wider))).toEqual([204, undefined]);
  const folder = (await listing(admin.caller, folderId)).folder;
  expect(folder?.access?.channelIds).toEqual([hidden]);
  expect(folder?.accessSummary[0]?.entries[0]).toEqual({ type: 'Channel', id: hidden });
});

it('refuses wrong names and places with a reason', async () => {
  const top = await addFolder(owner.caller, 'Top');
  const second = await addFolder(owner.caller, 'Second', top);
  const third = await addFolder(owner.caller, 'Third', second);
  const other = await addFolder(owner.caller, 'Other');
  const fileId = await add(owner, 'Plan.txt', top);
  const send = (method: string, path: string, body?: unknown) =>
    codeOf(owner.caller.send(method, `${LIBRARY}/${path}`, body));
  const upload = { fileName: 'a.txt', totalSize: 1, folderId: null, onConflict: 'Fail' };
  const cases = [
    ['POST', 'folders', { name: 'a/b', parentFolderId: null }, 400, 'InvalidName'],
    ['POST', 'folders', { name: 'Fourth', parentFolderId: third }, 400, 'TooDeep'],
    ['POST', 'folders', { name: 'PLAN.TXT', parentFolderId: top }, 409, 'NameConflict'],
    ['PATCH', `folders/${top}`, { parentFolderId: second }, 400, 'InvalidMove'],
    ['PATCH', `folders/${top}`, { parentFolderId: other }, 400, 'TooDeep'],
    ['PATCH', `files/${fileId}`, { fileName: 'Plan.exe' }, 400, 'ExtensionChanged'],
    ['PATCH', `files/${fileId}`, { fileName: 'plan.txt' }, 204, undefined],
    ['POST', 'files/initiate', { ...upload, totalSize: 50 * 1024 * 1024 + 1 }, 413, 'FileTooLarge'],
    ['POST', 'files/initiate', { ...upload, totalSize: -1 }, 400, undefined],
    ['POST', 'files/initiate', { ...upload, folderId: 'no-such-folder' }, 404, undefined],
    [
      'POST',
      'files/initiate',
      { ...upload, fileName: 'second', folderId: top, onConflict: 'Replace' },
      409,
      'NameConflict',
    ],
  ] as const;
  for (const [method, path, body, ...expected] of cases) {
    expect([path, body, ...(await send(method, path, body))]).toEqual([path, body, ...expected]);
  }
});

it('says when a folder has the name of a file, which can’t replace it', async () => {
  await addFolder(owner.caller, 'minutes');
  const file = { fileName: 'Minutes', totalSize: 1, folderId: null, onConflict: 'Replace' };
  const answer = await owner.caller.send('POST', `${LIBRARY}/files/initiate`, file);
  expect(await answer.json()).toMatchObject({ code: 'NameConflict', isFolder: true });
});

it('shows no name turned around, and gives out a file whose name ends in half a character', async () => {
  const id = await add(owner, 'invoice\u202efdp.exe\ud83c');
  expect(await owner.caller.get<LibraryFileDetail>(`${LIBRARY}/files/${id}`)).toMatchObject({
    fileName: 'invoicefdp.exe\ufffd',
  });
  expect((await owner.caller.send('GET', `${LIBRARY}/files/${id}/content`)).status).toBe(200);
});

it('keeps both files or replaces one, whose old content stays until the new one is whole', async () => {
  const folderId = await addFolder(owner.caller, 'Versions');
  const first = await add(owner, 'plan.txt', folderId);
  await add(owner, 'Plan.txt', folderId, 'KeepBoth');
  const names = (await listing(owner.caller, folderId)).files.map(({ fileName }) => fileName);
  expect(names.sort()).toEqual(['Plan (2).txt', 'plan.txt']);

  const content = async () => (await owner.caller.send('GET', `${LIBRARY}/files/${first}/content`)).text();
  const file = { fileName: 'plan.txt', totalSize: 3, folderId, onConflict: 'Replace' };
  const begin = async () =>
    (await (
      await owner.caller.send('POST', `${LIBRARY}/files/initiate`, file)
    ).json()) as StartedLibraryUpload;
  const finish = ({ uploadId }: StartedLibraryUpload) =>
    codeOf(owner.caller.send('POST', `${LIBRARY}/files/uploads/${uploadId}/finalize`, null));

  const incomplete = await begin();
  expect(incomplete.fileId).toBe(first);
  expect(await finish(incomplete)).toEqual([400, 'IncompleteUpload']);
  expect(await content()).toBe('plain');

  const whole = await begin();
  const chunk = Buffer.from('new');
  expect((await sendLibraryChunk(admin.caller, service.url, whole.uploadId, 0, chunk)).status).toBe(404);
  expect((await sendLibraryChunk(owner.caller, service.url, whole.uploadId, 0, chunk)).status).toBe(204);
  // Whoever has lost the answer asks again.
  expect([await finish(whole), await finish(whole)]).toEqual([
    [204, undefined],
    [204, undefined],
  ]);
  expect(await content()).toBe('new');
  expect(await owner.caller.get<LibraryFileDetail>(`${LIBRARY}/files/${first}`)).toMatchObject({
    version: 2,
  });
  const left = service.context.db.all('SELECT id FROM library_uploads WHERE file_id = ?', first);
  expect(left).toEqual([]);
});

it('moves a file from a message into the library, and leaves a link', async () => {
  const channel = await owner.makeChannel(spaceId, { memberUserIds: [admin.userId, member.userId] });
  const url = `${service.url}/api/v1/orgs/${member.caller.orgId}/${channel}`;
  const chatFileId = await uploadFile(member.caller, url, 'photo 12:30.png', PIXEL);
  await member.post(channel, 'look', { fileIds: [chatFileId] });
  const { id: messageId } = await admin.newest(channel);
  const request = { chatId: idOf(channel), messageId, chatFileId, folderId: null, onConflict: 'KeepBoth' };
  await expect
    .poll(async () => (await admin.newest(channel)).attachments?.[0]?.uploadStatus)
    .toBe('Completed');
  const save = (by: TestPerson) => by.caller.send('POST', `${LIBRARY}/files/fromAttachment`, request);
  expect(await codeOf(save(member))).toEqual([403, 'NotManager']);
  const saved = await save(admin);
  const libraryFileId = saved.headers.get('Location')?.split('/').pop() ?? '';
  expect(await codeOf(save(admin))).toEqual([409, 'AlreadyLinked']);

  const message: ChatMessage = await member.newest(channel);
  expect(message.attachments).toMatchObject([{ chatFileId, libraryFileId, fileName: '' }]);
  expect((await member.send('GET', `${channel}/files/${chatFileId}`)).status).toBe(404);
  const linked = `files/${libraryFileId}/thumb?messageId=${messageId}`;
  expect(await statuses(member.caller, [['GET', linked]])).toEqual([200]);
  await expect.poll(() => member.heardOf('MessageAttachmentChanged')).toMatchObject([{ libraryFileId }]);

  const detail = await owner.caller.get<LibraryFileDetail>(`${LIBRARY}/files/${libraryFileId}`);
  expect(detail).toMatchObject({
    fileName: 'photo 12_30.png',
    linkedCopyCount: 1,
    linkedCopies: [{ messageId }],
  });
  const other = await add(owner, 'gone.txt');
  await owner.post(channel, 'two', { libraryFileIds: [libraryFileId, other] });
  await owner.caller.send('DELETE', `${LIBRARY}/files/${other}`);
  const two = (await member.newest(channel)).attachments?.map(({ libraryFile }) => libraryFile?.status);
  expect(two).toEqual(['Available', 'Deleted']);

  const path = `${channel}/messages/${messageId}/attachments/${libraryFileId}`;
  expect((await member.send('DELETE', path)).status).toBe(204);
  const left = await member.get<ChatMessage>(`${channel}/messages/${messageId}`);
  expect(left.attachments).toEqual([]);
  const found = await owner.caller.send('POST', `${LIBRARY}/search`, { searchText: 'photo', top: 5 });
  expect(((await found.json()) as LibrarySearchResults).totalCount).toBe(1);
});

it('tells everybody of a folder’s new name, which messages show with their links', async () => {
  const folderId = await addFolder(owner.caller, 'Drafts');
  await owner.caller.send('PATCH', `${LIBRARY}/folders/${folderId}`, { name: 'Finished' });
  await expect
    .poll(() => member.heard)
    .toContainEqual(expect.objectContaining({ type: 'LibraryAccessChanged', folderId }));
});

it('tells people whose part in the org changes that other folders may be open to them', async () => {
  const folderId = await addFolder(owner.caller, 'Members only');
  await limit(owner, folderId, { audienceType: 'EveryoneExceptGuests' });
  const users = 'adminapi/v1/orgs/[org]/users';
  const changes = [
    ['PUT', `${users}/${member.userId}/roles`, { roles: ['Member', 'Org Owner'] }, true],
    ['PUT', `${users}/${member.userId}/roles`, { roles: ['Member'] }, true],
    ['POST', `${users}/convertToGuestAccounts`, { userIds: [member.userId] }, false],
  ] as const;
  for (const [method, path, body, isOpen] of changes) {
    const heard = () =>
      member.heard.filter((event) => JSON.stringify(event).match(`LibraryAccessChanged.*${folderId}`)).length;
    const before = heard();
    expect((await owner.caller.send(method, path, body)).status).toBe(204);
    await expect.poll(heard).toBeGreaterThan(before);
    expect((await listing(member.caller)).folders.some(({ id }) => id === folderId)).toBe(isOpen);
  }
});
