/*
 * Checks the audit searches for sign-ins and for files against one running service that all tests
 * share. Ann searches as an admin, while Mara signs in, uploads files and is refused the logs.
 * Events pile up in the same database, so the file tests narrow their searches by file, place or
 * text instead of expecting an empty log.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';

import type { AuditEntry, FileAuditEntry, FileAuditSummary } from '@common/protocol/audit-records';

import { uploadFile } from '../chat/files/testing';
import { TestPerson } from '../chat/testing';
import { RunningService } from '../service';
import { startForTest } from '../testing';

let service: RunningService;
let ann: TestPerson;
let mara: TestPerson;

beforeAll(async () => {
  service = await startForTest();
  [ann, mara] = await TestPerson.signInAll(service, 'ann', 'mara');
});
afterAll(() => service.close());

/**
 * The search demands both ends of the period, and these are wide enough for whatever happens
 * during the run.
 */
const period = { fromDateTime: '2020-01-01T00:00:00.000Z', toDateTime: '2100-01-01T00:00:00.000Z' };

/**
 * The request is spread last, so a test can override take and skip. A refused search rejects with
 * the bare status as its message, which is what the tests match, as in '403'.
 */
async function search<Entry>(
  kind: 'events' | 'files',
  filter: object = {},
  request: object = {},
  person = ann,
): Promise<Entry[]> {
  const body = { take: 100, skip: 0, filter: { ...period, ...filter }, ...request };
  const answer = await person.caller.send('POST', `auditapi/v1/orgs/[org]/audit/${kind}/search`, body);
  return answer.ok ? ((await answer.json()) as Entry[]) : Promise.reject(new Error(String(answer.status)));
}

/**
 * Returns the answer unchecked, so a refused login doesn't end the test; what counts is the trace
 * it leaves in the log.
 */
const logIn = (email: string, password: string) =>
  fetch(`${service.url}/adminapi/v1/stytch/passwords/authenticate`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({
      email_address: email,
      password,
      organization_id: service.context.db.get<{ id: string }>(
        'SELECT stytch_id AS id FROM orgs WHERE id = ?',
        ann.caller.orgId,
      )?.id,
    }),
  });

it('tells admins, and nobody else, who has signed in and who has failed to', async () => {
  const [account] = service.demoAccounts;
  await logIn('mara@northwind.example', 'wrong');
  await logIn('nobody@northwind.example', 'wrong');
  await logIn(account?.email ?? '', account?.password ?? '');

  // Newest first, and the array must match in length too: three attempts give two entries, as the
  // address without an account isn't listed.
  expect(await search<AuditEntry>('events')).toMatchObject([
    {
      eventType: 'Password Login',
      status: 'Success',
      ipAddress: expect.stringMatching(/^(127\.0\.0\.1|::1)$/),
    },
    { userId: mara.userId, eventType: 'Password Login', status: 'Failure' },
  ]);
  const sorted = { sortBy: [{ columnName: 'EventDateTime', direction: 'ascending' }], take: 1 };
  // Capitals and outer spaces in the search text must make no difference.
  expect(await search<AuditEntry>('events', { searchText: ' FAILED ' }, sorted)).toMatchObject([
    { userId: mara.userId },
  ]);
  // Just one entry matches this text, so skipping one leaves nothing.
  expect(await search('events', { searchText: 'mara' }, { skip: 1 })).toEqual([]);
  await expect(search('events', {}, {}, mara)).rejects.toThrow('403');
  await expect(search('files', {}, {}, mara)).rejects.toThrow('403');
  // A column outside the known names has to be refused, since column names can't be bound as
  // values and go into the statement itself.
  await expect(search('events', {}, { sortBy: [{ columnName: 'id; DROP' }] })).rejects.toThrow('400');
});

describe('files', () => {
  let open: string;
  let closed: string;
  const pathOf = (chat: string) => `${service.url}/api/v1/orgs/${ann.caller.orgId}/${chat}`;
  // Uploads a file as Mara and posts it in a message, which the move into the library later refers
  // to. The name doubles as the content.
  const share = async (chat: string, name: string) => {
    const id = await uploadFile(mara.caller, pathOf(chat), name, Buffer.from(name));
    await mara.post(chat, '', { fileIds: [id] });
    return id;
  };
  const events = (filter: object) => search<FileAuditEntry>('files', filter);

  beforeAll(async () => {
    const space = await ann.makeSpace('Ledger', mara);
    const members = { memberUserIds: [mara.userId] };
    open = await ann.makeChannel(space, { type: 'Public', name: 'open', ...members });
    // No type is given here; the last test expects such a channel to count as private.
    closed = await ann.makeChannel(space, { name: 'merger', ...members });
  });

  it('keep what happened to them, also when they move into the library', async () => {
    const fileId = await share(open, 'plan.txt');
    const { id: messageId } = await mara.newest(open);
    const read = (intent: string) =>
      ann.caller.send('GET', `api/v1/orgs/[org]/${open}/files/${fileId}?intent=${intent}`);
    // Three reads leave only two events, because noteAccess skips the intent 'inline'.
    for (const intent of ['inline', 'view', 'download']) {
      await read(intent);
    }
    const chatId = open.split('/').pop();
    // The library gives the file an id of its own. Searching by that id below still finds the
    // upload and the reads in the chat, because the history is carried over to it.
    const { id } = await ann.send('POST', 'library/files/fromAttachment', {
      chatId,
      messageId,
      chatFileId: fileId,
    });
    await ann.send('PATCH', `library/files/${id}`, { fileName: 'plan b.txt' });
    await ann.send('DELETE', `library/files/${id}`);

    const inOpen = { kind: 'PublicChannel', name: 'open', spaceName: 'Ledger', channelId: chatId };
    const inLibrary = { kind: 'OrgLibrary', name: '/' };
    // Newest first, so the list reads backwards from the deletion to Mara's upload.
    expect(await events({ fileId: id })).toMatchObject([
      { action: 'Deleted', fileName: 'plan b.txt', where: inLibrary },
      { action: 'Updated', previousFileName: 'plan.txt' },
      { action: 'Moved', where: inLibrary, from: inOpen },
      { action: 'Downloaded', userId: ann.userId },
      { action: 'Viewed', where: inOpen, linkedCopy: false },
      { action: 'Uploaded', userId: mara.userId, status: 'Success' },
    ]);
    // A query string this time, which hides the outer period and sets only a start. The summary
    // counts Ann's one view and one download as one person; Mara, who only uploaded, isn't among
    // them.
    const period = 'fromDateTime=2020-01-01T00:00:00.000Z';
    expect(
      await ann.caller.get<FileAuditSummary>(`auditapi/v1/orgs/[org]/audit/files/${id}/summary?${period}`),
    ).toEqual({ views: 1, downloads: 1, people: 1 });
  });

  it('are found by place, without telling the names of private channels', async () => {
    await share(closed, 'offer.txt');
    const found = await events({
      where: { kind: 'PrivateChannel' },
      searchText: 'OFFER',
      actions: ['Uploaded'],
    });
    expect(found).toMatchObject([{ fileName: 'offer.txt', userId: mara.userId }]);
    // Compared with toEqual, because toMatchObject would let a leaked name or channelId pass
    // unnoticed.
    expect(found[0]?.where).toEqual({ kind: 'PrivateChannel', spaceName: 'Ledger' });
    // The same text in another kind of place finds nothing, which shows that the place really
    // narrows the search.
    expect(await events({ where: { kind: 'DM' }, searchText: 'offer' })).toEqual([]);
  });
});
