import { beforeEach, describe, expect, it } from 'vitest';

import type { CallTokenRecord } from '@common/protocol/call-records';
import type { Todo, TodoDueCounts, TodoGroup } from '@common/protocol/todo-records';

import { TestLine } from '../../calls/testing';
import { TestPerson } from '../../chat/testing';
import { RunningService } from '../../service';
import { startForTest } from '../../testing';

const GROUPS = 'api/v1/todogroups';

let service: RunningService;
let ben: TestPerson;
let ann: TestPerson;
/** Ann again, with her other org open. */
let elsewhere: TestPerson;
beforeEach(async () => {
  service = await startForTest();
  [ben, ann] = await TestPerson.signInAll(service, 'ben', 'ann');
  elsewhere = await TestPerson.signIn(service, 'ann@northwind.example', 'Lantern Studio');
  return () => service.close();
});

/** From now on, Ann's session in the other org isn't good enough for Northwind. */
const WEAK = {
  'that the provider of another org has opened': () =>
    service.context.db.run(`UPDATE sessions SET primary_factor = 'sso' WHERE user_id = ?`, elsewhere.userId),
  'without the second factor of this org': () =>
    service.context.db.run(
      `UPDATE orgs SET security_policy = json_set(security_policy, '$.mfaRequired', json('true')) WHERE id = ?`,
      ann.caller.orgId,
    ),
};

describe.each(Object.entries(WEAK))('a session %s', (_how, weaken) => {
  it('hears of a message or a call there only the name of the org', async () => {
    const memberUserIds = [ann.userId, ben.userId];
    const { id } = await ben.send('POST', 'internalchats', { type: 'Direct', memberUserIds });
    const chat = `internalchats/${id}`;
    await ben.post(chat, 'open');
    await expect.poll(() => elsewhere.heardOf('PushNotification')).toMatchObject([{ message: 'open' }]);
    weaken();
    elsewhere.heard.length = 0;
    await ben.post(chat, 'secret');
    const call = await ben.send('POST', `${chat}/calls`, { callType: 'VideoCall' });
    const { token } = await ben.get<CallTokenRecord>(`${chat}/calls/${call.id}/token`);
    await TestLine.open(service, token);
    await expect.poll(() => ann.heardOf('HalvioCallRinging')).toHaveLength(1);
    await expect.poll(() => elsewhere.heardOf('PushNotification')).toHaveLength(2);
    expect(elsewhere.heard).toMatchObject([
      { type: 'PushNotification', title: 'Northwind Labs', message: 'New message', chatId: '' },
      { type: 'PushNotification', title: 'Northwind Labs', message: 'Somebody is calling you', chatId: '' },
    ]);
    expect(await elsewhere.get('user/externalUnreads')).toEqual([]);
    expect(await elsewhere.get(`user/externalUnreads?externalOrgId=${ann.caller.orgId}`)).toMatchObject({
      unreadMessages: 0,
    });

    // It stays quiet while she reads there, since it hears that as well.
    await ann.send('POST', `${chat}/setLastReadTimestamp`, { lastReadDateTime: new Date().toISOString() });
    await expect
      .poll(() => elsewhere.heardOf('InternalChatReadInformationUpdated'))
      .toMatchObject([{ internalChatId: '', lastReadDateTime: '', unreadMessageCount: 0 }]);
  });

  it('neither sees to-dos that were made there nor ends them with their group', async () => {
    const make = async ({ caller }: TestPerson, groupId: string, text: string) => {
      const position = { anchor: 'First' };
      const body = { type: 'Plain', orgId: caller.orgId, position, tasks: [{ text }] };
      return idIn(await caller.send('POST', `${GROUPS}/${groupId}/todos`, body));
    };
    const texts = async ({ caller }: TestPerson, groupId: string) =>
      (await caller.get<Todo[]>(`${GROUPS}/${groupId}/todos`)).map(({ tasks }) => tasks[0]?.text);
    const { caller } = elsewhere;
    const [home] = await ann.caller.get<TodoGroup[]>(GROUPS);
    const [first, second] = [
      idIn(await caller.send('POST', GROUPS, { text: 'first' })),
      idIn(await caller.send('POST', GROUPS, { text: 'second' })),
    ];
    const secret = await make(ann, first, 'secret');
    await make(ann, second, 'another secret');
    await make(elsewhere, first, 'open');
    const [todo] = await ann.caller.get<Todo[]>(`${GROUPS}/${second}/todos`);
    const task = `${GROUPS}/${second}/todos/${todo?.id}/tasks/${todo?.tasks[0]?.id}`;
    const dueDateTime = new Date(Date.now() + 60_000).toISOString();
    await ann.caller.send('PATCH', task, { dueDateTime });
    weaken();

    expect([await texts(elsewhere, first), await texts(elsewhere, second)]).toEqual([['open'], []]);
    expect(await caller.get<TodoDueCounts>(`${GROUPS}/todos/counts`)).toEqual({ pastDue: 0, dueSoon: 0 });
    expect((await caller.send('DELETE', `${GROUPS}/${first}/todos/${secret}`)).status).toBe(404);
    expect((await caller.send('DELETE', task)).status).toBe(404);
    await caller.send('DELETE', `${GROUPS}/${first}?cascade=true`);
    await caller.send('POST', `${GROUPS}/${second}/complete`);
    await caller.send('DELETE', `${GROUPS}/todos/completed`);
    expect((await texts(ann, home?.id ?? '')).slice(0, 2)).toEqual(['another secret', 'secret']);
  });
});

const idIn = (response: Response) => response.headers.get('Location')?.split('/').at(-1) ?? '';
