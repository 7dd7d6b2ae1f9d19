import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';

import type { ActivityItem, ActivityPageResult, ActivitySummary } from '@common/protocol/activity-records';

import { RunningService, startService } from '../../service';
import { startForTest } from '../../testing';
import { TestPerson, idOf } from '../testing';
import { directThreadsMigration } from './schema';

let service: RunningService;
let ann: TestPerson;
let ben: TestPerson;
let mara: TestPerson;
let space: string;
let channel: string;

beforeAll(async () => {
  service = await startForTest();
  [ann, ben, mara] = await TestPerson.signInAll(service, 'ann', 'ben', 'mara');
  space = await ann.makeSpace('Tests', ben, mara);
});
afterAll(() => service.close());

beforeEach(async () => {
  await ben.send('POST', 'user/internalchats/markAllRead');
  channel = await ann.makeChannel(space, { memberUserIds: [ben.userId, mara.userId] });
  await expect.poll(() => ben.heardOf('InternalChatMembersAdded').at(-1)?.internalChatId).toBe(idOf(channel));
  ben.heard.length = 0;
});

const pageOf = (person: TestPerson, query: Record<string, string> = {}) =>
  person.get<ActivityPageResult>('user/activity', query);
const summaryOf = (person: TestPerson) => person.get<ActivitySummary>('user/activity/summary');
const toBen = () => `<@${ben.userId}|Ben>`;
const textOf = ({ message }: ActivityItem) => message.body[0]?.text;

/** What Ben has in the channel of the test, newest first. */
async function entries(): Promise<readonly ActivityItem[]> {
  const { items = [] } = await pageOf(ben);
  return items.filter(({ channelId, parentChannelId }) =>
    [channelId, parentChannelId].includes(idOf(channel)),
  );
}

describe('what concerns somebody', () => {
  it('makes one entry of each message, by the first reason that holds, and none of what they do', async () => {
    await ben.post(channel, `My own plan, ${toBen()}`);
    const { id: messageId } = await ben.newest(channel);
    await mara.post(channel, 'Nothing for Ben');
    await mara.post(channel, 'An answer', { replyToMessageId: messageId });
    await mara.post(channel, `An answer to ${toBen()}`, { replyToMessageId: messageId });
    const thread = await mara.send('POST', 'internalchats', {
      type: 'Thread',
      name: 'More',
      parentChannelId: idOf(channel),
      parentMessageId: messageId,
      initialMessage: [{ type: 'TextMessageBlock', text: 'In the thread of his message' }],
    });
    const { id: chatId } = await ben.send('POST', 'internalchats', {
      type: 'Direct',
      memberUserIds: [mara.userId],
    });
    await mara.post(`internalchats/${chatId}`, `Only for you, ${toBen()}`);
    await mara.send('POST', 'internalchats', {
      type: 'Thread',
      name: 'More for you',
      parentChannelId: chatId,
      parentMessageId: (await mara.newest(`internalchats/${chatId}`)).id,
      initialMessage: [{ type: 'TextMessageBlock', text: 'In her own thread' }],
    });

    const { items = [] } = await pageOf(ben, { top: '5' });
    expect(items.map((item) => [item.type, textOf(item), item.chatType, item.isUnread])).toEqual([
      ['ThreadMessage', 'In her own thread', 'Thread', true],
      ['DirectMessage', `Only for you, ${toBen()}`, 'Direct', true],
      ['ThreadMessage', 'In the thread of his message', 'Thread', true],
      ['Mention', `An answer to ${toBen()}`, 'Private', true],
      ['Reply', 'An answer', 'Private', true],
    ]);
    expect(items[2]).toMatchObject({ channelId: thread.id, parentChannelId: idOf(channel), spaceId: space });
    expect(await summaryOf(ben)).toMatchObject({
      unreadCount: 5,
      dms: 1,
      mentions: 1,
      threadMessages: 2,
      replies: 1,
    });

    // As in data from before such threads counted.
    const { db } = service.context;
    db.run('DELETE FROM activities WHERE id = ?', items[0]?.id ?? '');
    db.run('DELETE FROM migrations WHERE name = ?', directThreadsMigration.name);
    db.migrate([directThreadsMigration]);
    expect((await pageOf(ben, { top: '5' })).items?.map(({ id }) => id)).toEqual(items.map(({ id }) => id));
  });

  it('gathers the reactions to a message in one entry, which is never unread', async () => {
    await ben.post(channel, 'Cake?');
    const { id } = await ben.newest(channel);
    const reactions = `${channel}/messages/${id}/reactions`;
    await ben.send('PUT', reactions, { emoji: ':cake:' });
    expect(await entries()).toEqual([]);
    await mara.send('PUT', reactions, { emoji: ':cake:' });
    await ann.send('PUT', reactions, { emoji: ':+1:' });
    expect(await entries()).toMatchObject([
      {
        type: 'Reaction',
        isUnread: false,
        reaction: { reactorUserIds: [mara.userId, ann.userId], emojis: [':cake:', ':+1:'] },
      },
    ]);
    expect(await summaryOf(ben)).toMatchObject({ unreadCount: 0 });

    await ann.send('DELETE', `${reactions}?emoji=${encodeURIComponent(':+1:')}`);
    await mara.send('DELETE', `${reactions}?emoji=${encodeURIComponent(':cake:')}`);
    await expect.poll(() => ben.heardOf('ActivityRemoved')).toHaveLength(1);
    expect(await entries()).toEqual([]);
  });
});

describe('what clients hear', () => {
  it('is each entry when it is new, edited, read and gone, with one summary and rising versions', async () => {
    await mara.post(channel, `Hello ${toBen()}`);
    const { id } = await mara.newest(channel);
    const body = [{ type: 'TextMessageBlock', text: `Good day ${toBen()}` }];
    await mara.send('PUT', `${channel}/messages/${id}`, { body });
    await mara.post(channel, `And ${toBen()} again`);
    await ben.send('POST', `user/internalchats/${idOf(channel)}/markAllRead`);
    await mara.send('PUT', `${channel}/messages/${id}`, { body: [{ type: 'TextMessageBlock', text: 'Hm' }] });

    await expect.poll(() => ben.heardOf('ActivityRemoved')).toHaveLength(1);
    await expect
      .poll(() => ben.heardOf('UserActivitySummaryUpdated').map(({ unreadCount }) => unreadCount))
      .toEqual([1, 1, 2, 0, 0]);
    const updates = ben.heardOf('ActivityUpdated').map(({ item }) => item);
    expect(updates.map((item) => [textOf(item), item.unreadCount])).toEqual([
      [`Hello ${toBen()}`, 1],
      [`Good day ${toBen()}`, 1],
      [`And ${toBen()} again`, 1],
      [`And ${toBen()} again`, 0],
      [`Good day ${toBen()}`, 0],
    ]);
    const versions = ben.heard.flatMap((event) =>
      event.type === 'ActivityUpdated'
        ? [event.item.version ?? 0]
        : event.type === 'ActivityRemoved' || event.type === 'UserActivitySummaryUpdated'
          ? [event.version]
          : [],
    );
    expect(versions).toEqual([...new Set(versions)].sort((a, b) => a - b));
  });

  it('is read while its direct message is hidden, threads included', async () => {
    const { id: chatId } = await ben.send('POST', 'internalchats', {
      type: 'Direct',
      memberUserIds: [ann.userId, mara.userId],
    });
    const chat = `internalchats/${chatId}`;
    await mara.post(chat, 'In private');
    await mara.send('POST', 'internalchats', {
      type: 'Thread',
      name: 'More in private',
      parentChannelId: chatId,
      parentMessageId: (await mara.newest(chat)).id,
      initialMessage: [{ type: 'TextMessageBlock', text: 'In its thread' }],
    });
    const told = () =>
      new Map(ben.heardOf('ActivityUpdated').map(({ item }) => [textOf(item), item.isUnread ?? false]));
    const unread = [
      ['In private', true],
      ['In its thread', true],
    ];
    await expect.poll(() => [...told()]).toEqual(unread);
    await ben.send('POST', `user/${chat}/setVisibility`, { isVisible: false });
    await expect.poll(() => [...told().values()]).toEqual([false, false]);
    await mara.post(chat, 'Are you there?');
    await expect.poll(() => [...told()]).toEqual([...unread, ['Are you there?', true]]);
  });

  it('ends with the membership, in the list and the counts too', async () => {
    await mara.post(channel, `Psst, ${toBen()}`);
    expect(await entries()).toHaveLength(1);
    const before = await summaryOf(ben);
    await ann.send('DELETE', `${channel}/memberships/${ben.userId}`);
    await expect.poll(() => ben.heardOf('ActivityRemoved')).toHaveLength(1);
    expect(ben.heardOf('UserActivitySummaryUpdated').at(-1)?.unreadCount).toBe(before.unreadCount - 1);
    expect(await entries()).toEqual([]);
  });
});

it('pages through everything once, by filters, while others go on writing', async () => {
  for (let number = 0; number < 30; number++) {
    await mara.post(channel, `${toBen()} ${number}`);
  }
  const seen: ActivityItem[] = [];
  let cursor: string | undefined;
  do {
    const page = await pageOf(ben, { top: '7', ...(cursor && { cursor }) });
    seen.push(...(page.items ?? []));
    cursor = page.hasMore ? page.nextCursor : undefined;
    await mara.post(channel, `${toBen()} meanwhile`);
  } while (cursor);
  expect(new Set(seen.map(({ id }) => id)).size).toBe(seen.length);
  const all = (await pageOf(ben, { top: '200' })).items ?? [];
  expect(seen.map(({ id }) => id)).toEqual(all.slice(-seen.length).map(({ id }) => id));

  const unread = (await pageOf(ben, { top: '200', onlyShowUnread: 'true', includeDms: 'false' })).items ?? [];
  expect(unread.map(({ id }) => id)).toEqual(
    all.filter(({ isUnread, type }) => isUnread && type !== 'DirectMessage').map(({ id }) => id),
  );

  for (const query of ['cursor=abc', 'includeDms=1', 'sort=old', 'top=many']) {
    expect((await ben.caller.send('GET', `api/v1/orgs/[org]/user/activity?${query}`)).status).toBe(400);
  }
});

it('counts versions on after a restart', async () => {
  const data = mkdtempSync(join(tmpdir(), 'halvio-activity-'));
  const versions: number[] = [];
  for (let start = 0; start < 2; start++) {
    const kept = await startService({ port: 0, data });
    const person = await TestPerson.signIn(kept, 'ben@northwind.example');
    versions.push((await summaryOf(person)).version);
    // As if the clock had been far ahead at the first start.
    kept.context.db.run('UPDATE activity_clock SET version = version + 1000000000');
    await kept.close();
  }
  rmSync(data, { recursive: true });
  expect(versions[1]).toBeGreaterThan((versions[0] ?? 0) + 1_000_000_000);
});
