/*
 * Runs the chat API end to end: people who are signed in send requests to a running service, and
 * the tests compare its answers, what it has stored and the events that each person hears. The
 * service, three people and a space last for the whole run. Each test starts with a new channel
 * that Ann owns and Ben belongs to, while Mara is only in the space. Events come after the
 * answers, so tests poll for them, but a `get` that follows an awaited request sees its result at
 * once. Personal settings outlast a test, so several tests set them back.
 */
import { randomUUID } from 'node:crypto';
import http from 'node:http';
import { afterAll, beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';

import type {
  ChatMessage,
  ChatSection,
  ChatThreadSummary,
  InternalChat,
  ReadInformationResponse,
} from '@common/protocol/chat-records';

import { RunningService } from '../service';
import { startForTest } from '../testing';
import { insertFile } from './files/chat-file';
import { TestPerson, idOf } from './testing';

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
  channel = await ann.makeChannel(space, { memberUserIds: [ben.userId] });
  // Events are sent after the answer, in order: whoever has heard of these members has heard everything
  // before.
  await expect.poll(() => ben.heardOf('InternalChatMembersAdded').at(-1)?.internalChatId).toBe(idOf(channel));
  await expect.poll(() => ann.heardOf('InternalChatMembersAdded').length).toBeGreaterThan(0);
  // Cleared only after the waiting above, because many tests compare complete lists of events and
  // a late one from the setup would be counted among them.
  for (const person of [ann, ben, mara]) {
    person.heard.length = 0;
  }
});

/**
 * Asks the service for the stored counts, so that a test can compare them with those that were
 * sent in events.
 */
const unreadOf = (person: TestPerson, chatPath: string) =>
  person.get<ReadInformationResponse>(`user/internalchats/${idOf(chatPath)}/readinformations`);

describe('posting', () => {
  it('tells the author first what they have read, then everybody, then who has something to read', async () => {
    await ann.post(channel, `Look, <@${ben.userId}|Ben> :tada::wave::skin-tone-3: \`:tada:\``);
    await expect
      .poll(() => ben.heard.map(({ type }) => type))
      .toEqual([
        'MessagePostedV2',
        'InternalChatReadInformationUpdated',
        'PushNotification',
        'ActivityUpdated',
        'UserActivitySummaryUpdated',
      ]);
    // For the author the order is the other way round, and the complete list shows that no
    // notification of their own message follows.
    await expect
      .poll(() => ann.heard.map(({ type }) => type))
      .toEqual(['InternalChatReadInformationUpdated', 'MessagePostedV2']);
    expect(ben.heardOf('InternalChatReadInformationUpdated')[0]).toMatchObject({
      unreadMessageCount: 1,
      unreadMentionCount: 1,
    });
    expect(ben.heardOf('PushNotification')[0]).toMatchObject({
      title: 'Ann Keller in #test',
      message: 'Look, @Ben 🎉👋🏼 :tada:',
    });
    expect(await unreadOf(ann, channel)).toMatchObject({ unreadMessageCount: 0 });
    // Mara belongs to the space but not to the channel, so membership of the space alone brings no
    // events of a private channel.
    expect(mara.heard).toEqual([]);
  });

  it('names in notifications whom a table mentions, where a name would look like a new cell', async () => {
    // These mentions have no label, because its `|` would start a new cell. The service has to
    // look up the name itself, and it calls the channel only "private channel" instead of telling
    // its name. The row of dashes is left out of the notification.
    await ann.post(channel, `| Who | Where |\n| --- | --- |\n| <@${ben.userId}> | <#${idOf(channel)}> |`);
    await expect
      .poll(() => ben.heardOf('PushNotification').map(({ message }) => message))
      .toEqual(['Who Where @Ben Sato #private channel']);
  });

  it('takes no message that is too long to load, whether in one block or in many', async () => {
    const write = async (length: number, count: number) => {
      const body = Array(count).fill({ type: 'TextMessageBlock', text: 'a'.repeat(length) });
      return (await ann.send('POST', `${channel}/messages`, { body })).status;
    };
    // The limit is for the sum of all blocks: 1,000 blocks of 1,100 characters make 1,100,000, as
    // many as the single block before, and both are refused. One block of 1,000,000 is still
    // taken.
    expect([await write(1_100_000, 1), await write(1_100, 1_000), await write(1_000_000, 1)]).toEqual([
      400, 400, 204,
    ]);
  });

  it('takes no long texts or lists in other fields either, which everybody would load', async () => {
    const long = 'a'.repeat(20_000);
    // Each request is too large in one field only: the ID of the answered message, the purpose,
    // the list of who may post and the status text. A 400 for one says nothing about the others,
    // so all four are compared.
    const answers = await Promise.all([
      ben.send('POST', `${channel}/messages`, {
        body: [{ type: 'TextMessageBlock', text: 'A' }],
        replyToMessageId: long,
      }),
      ann.send('PATCH', channel, { purpose: long }),
      ann.send('PATCH', channel, { userIdsThatCanPost: Array(5000).fill(ann.userId) }),
      ben.caller.send('POST', 'adminapi/v1/orgs/[org]/users/[user]/statuses', { statusText: long }),
    ]);
    expect(answers.map(({ status }) => status)).toEqual([400, 400, 400, 400]);
  });

  it('goes on whatever a member has saved as their settings, which each message reads', async () => {
    // Takes JSON as text, so that a deeply nested value can be written with `repeat`. It is parsed
    // here and travels as a part of the settings.
    const save = async (value: string) => {
      const settings = { autoHideInactiveDmsDays: null, fromTheFuture: JSON.parse(value) as unknown };
      return (await ben.caller.send('PUT', 'adminapi/v1/person/settings', settings)).status;
    };
    // The database reads JSON of a thousand levels at most.
    expect(await save(`${'['.repeat(1500)}1${']'.repeat(1500)}`)).toBe(400);
    // This value is flat, so it is its length that is refused and not its depth.
    expect(await save(`"${'a'.repeat(200_000)}"`)).toBe(400);
    await ann.post(channel, 'Good morning');
    await expect
      .poll(() => ben.heardOf('PushNotification').map(({ message }) => message))
      .toEqual(['Good morning']);
  });

  it('counts without notifying whoever muted the channel or snoozes', async () => {
    const settings = `user/internalchats/${idOf(channel)}/notificationSetting`;
    await ben.send('PUT', settings, { isSoundMuted: false, notificationSetting: 'NoMessages' });
    await ann.post(channel, 'muted');
    // Lifts the channel's own setting before the snooze begins, so that each of the two is tested
    // without the other.
    await ben.send('PUT', settings, { isSoundMuted: false, notificationSetting: null });
    await ben.send('POST', 'user/internalchats/globalNotificationSettings/snooze', {
      snoozeTimeInMinutes: 20,
    });
    await ann.post(channel, 'snoozed');
    await ben.send('POST', 'user/internalchats/globalNotificationSettings/resume', {});
    await ann.post(channel, 'heard');
    // Events come in order, so once "heard" has arrived, notifications of the two earlier messages
    // would be in the list as well.
    await expect.poll(() => ben.heardOf('PushNotification').map(({ message }) => message)).toEqual(['heard']);
    // All three messages count as unread, including those that Ben wasn't notified of.
    expect(ben.heardOf('InternalChatReadInformationUpdated').at(-1)?.unreadMessageCount).toBe(3);
  });

  it('notifies in the hours that somebody has chosen, by the clock of the time zone in their settings', async () => {
    const inZone = (timezone: string) => ben.caller.send('PUT', 'adminapi/v1/person/settings', { timezone });
    // The hours below are built around the present hour in UTC. At 14:30 UTC they are 14:00 to
    // 15:00 and 15:00 to 16:00, on each day of the week, since the other time zone may already
    // have the next day.
    const hour = new Date().getUTCHours();
    const days = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'];
    const text = (time: number) => `${String(time).padStart(2, '0')}:00`;
    await ben.send('PUT', 'user/internalchats/globalNotificationSettings', {
      // Two hours, in case the next one begins during the test.
      notificationHours: days.flatMap((dayOfWeek) =>
        [hour, (hour + 1) % 24].map((from) => ({
          dayOfWeek,
          startTime: text(from),
          endTime: text(from + 1),
        })),
      ),
      timezone: 'Asia/Tokyo',
    });
    // The sign in such zone names is reversed: `Etc/GMT-8` is eight hours ahead of UTC. At 14:30
    // UTC it is 22:30 there, outside the chosen hours.
    await inZone('Etc/GMT-8');
    await ann.post(channel, 'at night');
    // Now the clock shows 14:30 and the message is notified. In Tokyo, the zone sent along with
    // the hours, it would be 23:30, so that one doesn't decide.
    await inZone('UTC');
    await ann.post(channel, 'by day');
    await expect
      .poll(() => ben.heardOf('PushNotification').map(({ message }) => message))
      .toEqual(['by day']);
    // Removes the hours again, since later tests expect notifications for Ben at whatever time
    // they run.
    await ben.send('PUT', 'user/internalchats/globalNotificationSettings', { notificationHours: null });
  });

  it('pages 130 messages back as 50, 50 and 30, without a gap or a repeat', async () => {
    // Posts one after the other, so that the number in the text is also the place in the order.
    for (let number = 0; number < 130; number++) {
      await ann.post(channel, String(number));
    }
    const pages: ChatMessage[][] = [await ben.get(`${channel}/messages`)];
    // A page with fewer than 50 messages is the last one. The first request has no parameters and
    // relies on the service's own page size and order, newest first.
    while (pages.at(-1)?.length === 50) {
      pages.push(
        await ben.get(`${channel}/messages`, {
          $filter: `CreatedDateTime lt ${pages.at(-1)?.at(-1)?.createdDateTime}`,
          $top: '50',
          $orderBy: 'CreatedDateTime desc',
        }),
      );
    }
    expect(pages.map(({ length }) => length)).toEqual([50, 50, 30]);
    const texts = pages.flat().map(({ body }) => Number(body[0]?.text));
    // Expects 129 down to 0. A gap, a repeat or a wrong order would each change this sequence.
    expect(texts).toEqual(Array.from({ length: 130 }, (_, index) => 129 - index));
  });

  it('keeps messages of the same moment apart, and counts each of them once', async () => {
    // Sends all 40 without waiting in between, 20 from each person, so that many fall into the
    // same millisecond.
    const posts = Array.from({ length: 40 }, (_, index) => (index % 2 ? ann : ben).post(channel, 'At once'));
    await Promise.all(posts);
    const stored = (await ann.get<ChatMessage[]>(`${channel}/messages`)).toReversed();
    const times = stored.map(({ createdDateTime }) => createdDateTime);
    // The set drops equal times and `sort` puts them in order, so this holds only if the times are
    // distinct and already ascending. Paging and read marks compare nothing but times and would
    // otherwise skip messages.
    expect(times).toEqual([...new Set(times)].sort());
    for (const person of [ann, ben]) {
      await expect.poll(() => person.heardOf('MessagePostedV2')).toHaveLength(stored.length);
      // Posting moves the author's own mark, so where it stands depends on how the 40 requests
      // were interleaved. The expected count is worked out from the mark: messages by the other
      // person that came after it. Without a mark the empty text sorts before all times, and all
      // of them count.
      const { lastReadDateTime = '', ...counts } = await unreadOf(person, channel);
      const unread = stored.filter(
        ({ userId, createdDateTime }) => userId !== person.userId && createdDateTime > lastReadDateTime,
      );
      expect(counts.unreadMessageCount).toBe(unread.length);
      // The last event has to agree with the stored counts, or a client that only listens would
      // show a wrong number.
      await expect
        .poll(() => person.heardOf('InternalChatReadInformationUpdated').at(-1))
        .toMatchObject(counts);
    }
  });

  it('reaches the others though its author lost the connection before the answer came', async () => {
    const body = JSON.stringify({ body: [{ type: 'TextMessageBlock', text: 'Going into the tunn' }] });
    // Waits from 0 to 7 milliseconds before it cuts the connection, to catch the service at
    // different stages of its work.
    for (let delay = 0; delay < 8; delay++) {
      await new Promise<void>((resolve) => {
        const request = http.request(`${service.url}/api/v1/orgs/${ann.caller.orgId}/${channel}/messages`, {
          method: 'POST',
          headers: { Authorization: `Bearer ${ann.caller.token}`, 'Content-Type': 'application/json' },
        });
        // Destroying a request makes it emit an error, which would end the test run if nobody
        // listened for it.
        request.on('error', () => undefined);
        // The callback runs once the request has been handed over completely, so the delay counts
        // from there.
        request.end(body, () =>
          setTimeout(() => {
            request.destroy();
            resolve();
          }, delay),
        );
      });
    }
    // An ordinary message at the end gives Ben something to wait for: as events keep their order,
    // those of the earlier messages have arrived before it.
    await ann.post(channel, 'Back again');
    await expect.poll(() => ben.heardOf('MessagePostedV2').at(-1)?.message.body[0]?.text).toBe('Back again');
    const heard = new Set(ben.heardOf('MessagePostedV2').map(({ message }) => message.id));
    const stored = await ben.get<ChatMessage[]>(`${channel}/messages`);
    // Some of the cut-off messages may not have been stored at all, which is fine. What counts is
    // that Ben has heard of each one that was.
    expect(stored.filter(({ id }) => !heard.has(id))).toEqual([]);
  });

  it('refuses what no client asks for', async () => {
    // The first filter names another field and the second compares two constants. The third begins
    // like the one used for paging, so the whole text has to fit and not just its beginning.
    for (const $filter of ["Type eq 'Public'", '1 eq 1', "CreatedDateTime lt 2026' OR '1'='1"]) {
      // `get` rejects with the status in its message, whereas `send` returns a response whose
      // status can be compared.
      await expect(ann.get(`${channel}/messages`, { $filter })).rejects.toThrow('400');
      await expect(ann.get('user/internalchats', { $filter })).rejects.toThrow('400');
    }
  });

  it('lets only authors edit and delete, and tells everybody of it', async () => {
    await ann.post(channel, 'Frist');
    const message = await ann.newest(channel);
    const path = `${channel}/messages/${message.id}`;
    // Carries a different author on purpose. Below, the message still belongs to Ann after the
    // edit, so the service doesn't take the author from the request.
    const edited = { ...message, userId: ben.userId, body: [{ type: 'TextMessageBlock', text: 'First' }] };
    expect((await ben.send('PUT', path, edited)).status).toBe(403);
    expect((await ben.send('DELETE', path)).status).toBe(403);

    expect((await ann.send('PUT', path, edited)).status).toBe(200);
    // An edit is sent as the same kind of event as a new message, so the second one is expected
    // here. Its ID and creation time stay, which lets clients replace the message in its place.
    await expect
      .poll(() => ben.heardOf('MessagePostedV2')[1]?.message)
      .toMatchObject({
        id: message.id,
        userId: ann.userId,
        createdDateTime: message.createdDateTime,
        editedDateTime: expect.any(String),
        body: [{ text: 'First' }],
      });
    expect((await ann.send('DELETE', path)).status).toBe(204);
    await expect.poll(() => ben.heardOf('TeamChatMessageDeleted')[0]?.messageId).toBe(message.id);
    // The deleted message was Ben's only unread one, so the count has to go down with it.
    await expect
      .poll(() => ben.heardOf('InternalChatReadInformationUpdated').at(-1)?.unreadMessageCount)
      .toBe(0);
  });

  it('calls after an edit only whom a new mention means', async () => {
    const others = await ann.makeChannel(space, { memberUserIds: [ben.userId, mara.userId] });
    const online = vi.spyOn(service.context.events, 'onlineUserIds').mockReturnValue(new Set([ben.userId]));
    // Restores the method even if an expectation fails, since all tests use the same service.
    onTestFinished(() => online.mockRestore());
    const called = async () =>
      Promise.all([ben, mara].map(async (one) => (await unreadOf(one, others)).unreadMentionCount));
    await ann.post(others, 'Lnuch? <@here> `<@channel>`');
    expect(await called()).toEqual([1, 0]);

    const { id } = await ann.newest(others);
    const edit = async (text: string) => {
      await ann.send('PUT', `${others}/messages/${id}`, { body: [{ type: 'TextMessageBlock', text }] });
      return called();
    };
    online.mockReturnValue(new Set([mara.userId]));
    expect(await edit('Lunch? <@here>')).toEqual([1, 0]);
    expect(await edit(`Lunch? <@here> <@${mara.userId}>`)).toEqual([1, 1]);
    expect(await edit(`Lunch? <@${mara.userId}>`)).toEqual([0, 1]);
    expect(await edit('```\n<@channel>\n```')).toEqual([0, 0]);
  });

  it('takes only so many reactions and files at one message, since pages draw all of them', async () => {
    await ann.post(channel, 'Look');
    const { id } = await ann.newest(channel);
    const react = async (_: unknown, index: number) =>
      (await ben.send('PUT', `${channel}/messages/${id}/reactions`, { emoji: `:e${index}:` })).status;
    // Each request has a different emoji. Of 210 the last 10 to be handled are refused, so a
    // message holds 200. `Number` returns each status unchanged and serves as the key of its
    // group.
    expect(Map.groupBy(await Promise.all(Array.from({ length: 210 }, react)), Number).get(400)).toHaveLength(
      10,
    );
    const fileIds = Array.from({ length: 1001 }, () => {
      const file = {
        id: randomUUID(),
        fileName: 'a.txt',
        uploadedById: ben.userId,
        previewStatus: 'None',
      } as const;
      // Writes the records straight into the database, as if 1,001 uploads had been completed.
      insertFile(service.context.db, idOf(channel), {
        ...file,
        uploadStatus: 'Completed',
        hasThumbnail: false,
      });
      return file.id;
    });
    expect((await ben.post(channel, 'Files', { fileIds })).status).toBe(400);
    // Without the first file there are 1,000, which is the most that a message takes.
    expect((await ben.post(channel, 'Files', { fileIds: fileIds.slice(1) })).status).toBe(204);
  });

  it('adds reactions up by emoji, each person once in whatever skin tone, and drops those without people', async () => {
    await ann.post(channel, 'Done');
    const { id } = await ann.newest(channel);
    const path = `${channel}/messages/${id}/reactions`;
    await ann.send('PUT', path, { emoji: ':tada:' });
    await ben.send('PUT', path, { emoji: ':tada:' });
    // Ben reacts twice with the same emoji, with a skin tone and without. Both count as one
    // reaction, so a single removal is enough below, whichever form it names.
    await ben.send('PUT', path, { emoji: ':+1::skin-tone-3:' });
    await ben.send('PUT', path, { emoji: ':+1:' });
    // The emoji has to be encoded, because a plain `+` in a query is read as a space.
    await ben.send('DELETE', `${path}?emoji=${encodeURIComponent(':+1::skin-tone-3:')}`);
    // The lengths of lists have to match as well, so this also shows that the emoji without people
    // is gone.
    expect((await ann.newest(channel)).reactions).toMatchObject([
      { emoji: ':tada:', userIds: [ann.userId, ben.userId] },
    ]);
  });
});

describe('reading', () => {
  it('counts what came after the mark, also when it moves back', async () => {
    await ann.post(channel, 'one');
    await ann.post(channel, 'two <@channel>');
    // Messages come newest first, so the second one is at the front.
    const [two, one] = await ben.get<ChatMessage[]>(`${channel}/messages`);
    const mark = (time?: string) =>
      ben.send('POST', `internalchats/${idOf(channel)}/setLastReadTimestamp`, { lastReadDateTime: time });
    await mark(two?.createdDateTime);
    expect(await unreadOf(ben, channel)).toMatchObject({ unreadMessageCount: 0, unreadMentionCount: 0 });
    await mark(one?.createdDateTime);
    expect(await unreadOf(ben, channel)).toMatchObject({ unreadMessageCount: 1, unreadMentionCount: 1 });
    // A mark far in the future must not swallow what is written later: the next message still
    // counts as unread.
    await mark('2999-01-01T00:00:00Z');
    await ann.post(channel, 'three');
    expect(await unreadOf(ben, channel)).toMatchObject({ unreadMessageCount: 1 });
  });

  it('marks a channel read together with its threads', async () => {
    await ann.post(channel, 'parent');
    const parent = await ann.newest(channel);
    // A thread is a chat with read information of its own, and its first message makes it unread
    // for Ben beside the channel.
    await ann.send('POST', 'internalchats', {
      type: 'Thread',
      name: 'More',
      parentChannelId: idOf(channel),
      parentMessageId: parent.id,
      initialMessage: [{ type: 'TextMessageBlock', text: 'inside' }],
    });
    await ben.send('POST', `user/internalchats/${idOf(channel)}/markAllRead`, null);
    // One event carries the read information of both the channel and its thread.
    await expect
      .poll(() => ben.heardOf('InternalChatReadInformationsBulkUpdated')[0]?.readInformations)
      .toHaveLength(2);
  });
});

describe('direct messages', () => {
  it('are one conversation for the same people, and come back when somebody writes', async () => {
    const start = (from: TestPerson, memberUserIds: string[]) =>
      from.send('POST', 'internalchats', { type: 'Direct', name: 'direct', memberUserIds, spaceId: '' });
    const { id } = await start(ann, [ben.userId]);
    // Who starts the conversation makes no difference, only who is in it: Ben gets the one that
    // Ann has started. With nobody else in the list he gets another one.
    expect((await start(ben, [ann.userId])).id).toBe(id);
    expect((await start(ben, [])).id).not.toBe(id);
    const listed = async () =>
      (await ben.get<InternalChat[]>('user/internalchats')).some((chat) => chat.id === id);

    await ben.send('POST', `user/internalchats/${id}/setVisibility`, { isVisible: false });
    expect(await listed()).toBe(false);
    // A hidden conversation has to be missing from the counts as well, or clients would count
    // messages in a chat that they don't list.
    const counted = await ben.get<ReadInformationResponse[]>('user/internalchats/readinformations');
    expect(counted.map(({ internalChatId }) => internalChatId)).not.toContain(id);
    await ann.post(`internalchats/${id}`, 'Still there?');
    expect(await listed()).toBe(true);
    // A direct message counts as a mention although its text names nobody.
    expect(await unreadOf(ben, id)).toMatchObject({ unreadMessageCount: 1, unreadMentionCount: 1 });
    // To somebody outside the conversation it looks as if it didn't exist, hence 404 and not 403.
    expect((await mara.post(`internalchats/${id}`, 'Hi')).status).toBe(404);
  });

  it('mean everybody in them, also in their threads', async () => {
    const { id } = await ann.send('POST', 'internalchats', { type: 'Direct', memberUserIds: [ben.userId] });
    await ann.post(`internalchats/${id}`, 'parent');
    // From here on Ben wants to hear only of mentions and direct messages. "inside" mentions
    // nobody, so it reaches him only if the thread is treated like the conversation it belongs to.
    await ben.send('PUT', 'user/internalchats/globalNotificationSettings', {
      notificationSetting: 'MentionsAndDms',
    });
    const thread = await ann.send('POST', 'internalchats', {
      type: 'Thread',
      name: 'More',
      parentChannelId: id,
      parentMessageId: (await ann.newest(`internalchats/${id}`)).id,
    });
    await ann.post(`internalchats/${thread.id}`, 'inside');
    expect(await unreadOf(ben, thread.id)).toMatchObject({ unreadMessageCount: 1, unreadMentionCount: 1 });
    await expect
      .poll(() => ben.heardOf('PushNotification').map(({ message }) => message))
      .toEqual(['parent', 'inside']);
    // Back to all messages, since later tests rely on notifications for Ben.
    await ben.send('PUT', 'user/internalchats/globalNotificationSettings', {
      notificationSetting: 'AllMessages',
    });
  });

  it('leave the lists of whoever wants that after a while, except what they have not read', async () => {
    const start = async (memberUserIds: string[]) =>
      (await mara.send('POST', 'internalchats', { type: 'Direct', memberUserIds })).id;
    const notes = await start([]);
    const [withAnn, withBen, withBoth] = [
      await start([ann.userId]),
      await start([ben.userId]),
      await start([ann.userId, ben.userId]),
    ];
    // Mara's own message leaves her nothing to read in this conversation. The next one comes from
    // Ben and stays unread for her, and the third one isn't made older below.
    await mara.post(`internalchats/${withAnn}`, 'Long ago');
    await ben.post(`internalchats/${withBen}`, 'Long ago, and never read');
    await mara.post(`internalchats/${withBoth}`, 'Just now');
    // Makes three of the conversations look as if they had been created, joined, read and written
    // in eight days earlier. All four tables are changed, so that no recent time is left in them.
    for (const [table, time, chatId] of [
      ['chats', 'created_at', 'id'],
      ['memberships', 'joined_at', 'place_id'],
      ['messages', 'created_at', 'chat_id'],
      ['read_marks', 'read_at', 'chat_id'],
    ]) {
      // The format has milliseconds and a `Z` like the times that the service writes, so they can
      // still be compared as text.
      service.context.db.run(
        `UPDATE ${table} SET ${time} = strftime('%Y-%m-%dT%H:%M:%fZ', ${time}, '-8 days') WHERE ${chatId} IN (?, ?, ?)`,
        notes,
        withAnn,
        withBen,
      );
    }
    const listed = async (id: string) =>
      (await mara.get<InternalChat[]>('user/internalchats')).some((chat) => chat.id === id);
    const hideAfter = (autoHideInactiveDmsDays: number | null) =>
      mara.caller.send('PUT', 'adminapi/v1/person/settings', { autoHideInactiveDmsDays });

    // Eight days are less than 14, so nothing is hidden yet. With 7 days the conversation with Ann
    // is due, and changing the setting announces that at once.
    await hideAfter(14);
    expect(await listed(withAnn)).toBe(true);
    await hideAfter(7);
    await expect
      .poll(() => mara.heardOf('InternalChatArchived').map(({ internalChatId }) => internalChatId))
      .toEqual([withAnn]);
    // Only the conversation with Ann goes. The one with Ben has something unread, the one with
    // both is recent, and Mara's notes to herself stay although they are just as old.
    expect(await Promise.all([withAnn, withBen, withBoth, notes].map(listed))).toEqual([
      false,
      true,
      true,
      true,
    ]);
    await ann.post(`internalchats/${withAnn}`, 'Hello again');
    expect(await listed(withAnn)).toBe(true);
    // Switches the hiding off again, so that it doesn't affect Mara's lists in later tests.
    await hideAfter(null);
  });

  it('go on without people who left the org, and are not told to them elsewhere', async () => {
    const kaya = await TestPerson.signIn(service, 'kaya@lantern.example');
    const hana = await TestPerson.signIn(service, 'hana@lantern.example');
    // The same address signs in to a second org, where Ann gets a user of her own. That user is
    // removed below, while `ann` goes on listening in the first org.
    const former = await TestPerson.signIn(service, 'ann@northwind.example', 'Lantern Studio');
    const memberUserIds = [former.userId, kaya.userId];
    const { id } = await hana.send('POST', 'internalchats', { type: 'Direct', memberUserIds });
    await kaya.caller.send('DELETE', `adminapi/v1/orgs/[org]/users/${former.userId}`);
    // The removal is announced to `ann` too. The list is emptied only after that, or this event
    // would be taken for one about the conversation.
    await expect.poll(() => ann.heard.map((event): string => event.type)).toContain('UserDeleted');
    ann.heard.length = 0;

    await hana.post(`internalchats/${id}`, 'Between us');
    await expect.poll(() => kaya.heardOf('PushNotification')).toHaveLength(1);
    // Gives Ann something to wait for. Once she has heard of it, a notification of the earlier
    // conversation would have arrived too, and the check for the other org's ID means something.
    await ben.post(channel, 'For everybody');
    await expect.poll(() => ann.heardOf('PushNotification').map(({ message }) => message)).toHaveLength(1);
    expect(ann.heard.map((event) => 'orgId' in event && event.orgId)).not.toContain(hana.caller.orgId);
  });

  it('with the product’s own persona are for reading', async () => {
    // Looks up the user with this `userType` in Ann's own org, by joining the table with itself
    // over the org.
    const zib = service.context.db.get<{ id: string }>(
      `SELECT zib.id FROM users AS zib JOIN users AS ann ON ann.org_id = zib.org_id
       WHERE zib.record ->> 'userType' = 'Zib' AND ann.id = ?`,
      ann.userId,
    );
    const { id } = await ann.send('POST', 'internalchats', { type: 'Direct', memberUserIds: [zib?.id] });
    // Ann can open the conversation but not write in it, so this is a 403 and not the 404 of a
    // chat that she can't see.
    expect((await ann.post(`internalchats/${id}`, 'Hello?')).status).toBe(403);
  });
});

describe('sections', () => {
  it('catch all for each space and for direct messages, and hold a chat once', async () => {
    const sections = () => mara.get<ChatSection[]>('user/internalchats/sections');
    const builtIn = (await sections()).filter(({ isDefault }) => isDefault);
    expect(builtIn.filter(({ spaceId }) => spaceId === space)).toHaveLength(1);
    // There are two sections for direct messages, the one for people first and the one for apps
    // second.
    expect(builtIn.filter(({ type }) => type === 'Dm').map(({ isAppsSection }) => isAppsSection)).toEqual([
      false,
      true,
    ]);

    const own = await mara.makeChannel(space);
    const make = async (name: string) =>
      (await mara.send('POST', 'user/internalchats/sections', { name, type: 'Channel', spaceId: space })).id;
    const [first, second] = [await make('First'), await make('Second')];
    // Mara isn't a member of `channel`, so the service keeps only her own channel in the section
    // and leaves the other ID out without an error.
    await mara.send('PATCH', `user/internalchats/sections/${first}`, { chatIds: [idOf(own), idOf(channel)] });
    expect((await sections()).find(({ id }) => id === first)?.chatIds).toEqual([idOf(own)]);
    // Putting the chat into the second section takes it out of the first. The IDs of all sections
    // together therefore contain it once.
    await mara.send('PATCH', `user/internalchats/sections/${second}`, { chatIds: [idOf(own)] });
    const chatIds = (await sections()).flatMap((section) => section.chatIds);
    expect(chatIds.filter((id) => id === idOf(own))).toHaveLength(1);
  });
});

describe('members', () => {
  it('never leave a channel without an owner', async () => {
    const own = `${channel}/user/membership`;
    // Ann is the only owner, so she can neither leave nor give herself a lower role. As soon as
    // Ben is an owner too, the same request to leave succeeds.
    expect((await ann.send('DELETE', own)).status).toBe(403);
    expect(
      (await ann.send('PUT', `${channel}/memberships/${ann.userId}/role`, { role: 'Guest' })).status,
    ).toBe(403);
    await ann.send('PUT', `${channel}/memberships/${ben.userId}/role`, { role: 'Owner' });
    expect((await ann.send('DELETE', own)).status).toBe(204);
    await expect.poll(() => ann.heardOf('InternalChatMembersRemoved')[0]?.userIds).toEqual([ann.userId]);
    expect((await ann.post(channel, 'Bye')).status).toBe(404);
  });

  it('give no role above their own', async () => {
    await ann.send('POST', `${channel}/memberships`, { userIdsToAdd: [mara.userId] });
    const setRole = (person: TestPerson, of: TestPerson, role: string) =>
      person.send('PUT', `${channel}/memberships/${of.userId}/role`, { role });
    // Mara has just been added without a role of her own choosing, and she can't raise herself.
    expect((await setRole(mara, mara, 'Owner')).status).toBe(403);
    await setRole(ann, mara, 'Moderator');
    // As a moderator Mara can give others her own role but not a higher one. She can't remove Ann
    // either, who is an owner.
    expect((await setRole(mara, ben, 'Administrator')).status).toBe(403);
    expect((await setRole(mara, ben, 'Moderator')).status).toBe(204);
    expect((await mara.send('DELETE', `${channel}/memberships/${ann.userId}`)).status).toBe(403);
  });

  it('come and go with their groups', async () => {
    const { id: groupId } = service.context.db.get<{ id: string }>(
      `SELECT id FROM user_groups WHERE name = 'Engineering'`,
    ) ?? { id: '' };
    const tomasz = await TestPerson.signIn(service, 'tomasz@northwind.example');
    // A group has to be in the space before it can join one of its channels, so the same request
    // is refused here and sent again after the next step.
    expect((await ann.send('POST', `${channel}/userGroups`, { userGroupIds: [groupId] })).status).toBe(400);
    await ann.send('POST', `spaces/${space}/userGroups`, { userGroupIds: [groupId] });
    await ann.send('POST', `${channel}/userGroups`, { userGroupIds: [groupId] });
    await ann.send('PUT', `${channel}/userGroups/${groupId}/role`, { role: 'Administrator' });
    const chat = await tomasz.get<InternalChat>(`user/internalchats/${idOf(channel)}`, {
      $expand: 'Memberships,UserGroups',
    });
    // The member has the role that was given to the group, and the record names the group through
    // which they came.
    expect(chat.memberships?.find(({ user }) => user.id === tomasz.userId)).toMatchObject({
      role: 'Administrator',
      viaUserGroups: [{ name: 'Engineering' }],
    });
    // Somebody who is here through a group can't leave alone. They go when the group does, and
    // removing it from the space takes it out of the channel as well.
    expect((await tomasz.send('DELETE', `${channel}/user/membership`)).status).toBe(403);
    await ann.send('DELETE', `spaces/${space}/userGroups/${groupId}`);
    await expect(tomasz.get(`user/internalchats/${idOf(channel)}`)).rejects.toThrow('404');
    // Ben was added by himself in `beforeEach`, and that membership outlasts the group's.
    expect((await ben.post(channel, 'I was here before the group')).status).toBe(204);
  });
});

describe('channels', () => {
  it('enforce who may post, and threads may differ', async () => {
    await ann.send('POST', `${channel}/memberships`, { userIdsToAdd: [mara.userId] });
    await ann.post(channel, 'Rules');
    const parent = await ann.newest(channel);
    const record = await ann.get<InternalChat>(`user/internalchats/${idOf(channel)}`);
    expect((await mara.send('PATCH', channel, { ...record, name: 'mine' })).status).toBe(403);
    // Sends the whole record back with some fields changed. The name in it is still the old one,
    // and the event below confirms that Mara's refused request has changed nothing.
    await ann.send('PATCH', channel, {
      ...record,
      createdByUserId: ben.userId,
      groupsThatCanPost: 'AdminsAndModerators',
      groupsThatCanPostInThreads: 'Everyone',
    });
    await expect
      .poll(() => mara.heardOf('InternalChatUpdated')[0])
      .toMatchObject({
        name: 'test',
        groupsThatCanPost: 'AdminsAndModerators',
      });
    expect((await mara.post(channel, 'No')).status).toBe(403);
    // Posting in the channel is closed to Mara, yet she may start a thread and write in it,
    // because threads have a setting of their own.
    const thread = await mara.send('POST', 'internalchats', {
      type: 'Thread',
      name: 'Questions',
      parentChannelId: idOf(channel),
      parentMessageId: parent.id,
    });
    expect((await mara.post(`internalchats/${thread.id}`, 'Yes')).status).toBe(204);
  });

  it('close to whoever becomes a guest, if guests may not write there, and open again', async () => {
    await ann.send('POST', `${channel}/memberships`, { userIdsToAdd: [mara.userId] });
    await ann.send('PATCH', channel, { groupsThatCanPost: 'EveryoneExceptGuests' });
    // Posts right after the change, without waiting for an event, so the new role has to count
    // from the next request on.
    const statusAfter = async (change: string) => {
      const users = 'adminapi/v1/orgs/[org]/users';
      expect((await ann.caller.send('POST', `${users}/${change}`, { userIds: [mara.userId] })).status).toBe(
        204,
      );
      return (await mara.post(channel, 'Still here')).status;
    };
    expect(await statusAfter('convertToGuestAccounts')).toBe(403);
    expect(await statusAfter('convertFromGuestAccounts')).toBe(204);
    // Looks at this channel only, since Mara's role may change in other channels of the space as
    // well.
    const roles = () =>
      mara
        .heardOf('HalvioChannelMembershipRoleUpdated')
        .filter(({ channelId }) => channelId === idOf(channel));
    await expect.poll(() => roles().map(({ role }) => role)).toEqual(['Guest', 'Contributor']);
  });

  it('let nobody rewrite a message where they may no longer post, or react where reactions are off', async () => {
    await ben.post(channel, 'Harmless');
    const { id: parentMessageId } = await ben.newest(channel);
    const { id } = await ben.send('POST', 'internalchats', {
      type: 'Thread',
      name: 'Details',
      parentChannelId: idOf(channel),
      parentMessageId,
      initialMessage: [{ type: 'TextMessageBlock', text: 'Harmless, too' }],
    });
    // One place is the channel and the other is its thread, so the same requests show whether the
    // thread follows the channel's settings.
    const places = [channel, `user/internalchats/${id}`];
    // Takes the newest message of each place. Ben wrote both, so a refusal can't be due to
    // somebody else being the author.
    const inAll = (send: (message: string) => Promise<{ status: number }>) =>
      Promise.all(
        places.map(async (chat) => (await send(`${chat}/messages/${(await ben.newest(chat)).id}`)).status),
      );
    const rewrite = (message: string) =>
      ben.send('PUT', message, { body: [{ type: 'TextMessageBlock', text: '<@channel>' }] });
    const react = (message: string) => ben.send('PUT', `${message}/reactions`, { emoji: ':tada:' });
    // Both work before the settings change, which shows that the 403s further down come from the
    // settings and not from the requests.
    expect([await inAll(rewrite), await inAll(react)]).toEqual([
      [200, 200],
      [204, 204],
    ]);
    await ann.send('PATCH', channel, {
      groupsThatCanPost: 'AdminsAndModerators',
      areReactionsEnabled: false,
    });
    expect([await inAll(rewrite), await inAll(react)]).toEqual([
      [403, 403],
      [403, 403],
    ]);
  });

  it('announce a thread with its parent message, and only one for a message', async () => {
    await ann.post(channel, 'Shall we?');
    const parent = await ann.newest(channel);
    // Drops the event of the parent message, so that the lists below begin with what the thread
    // brings.
    ann.heard.length = 0;
    const start = (from: TestPerson, text: string) =>
      from.send('POST', 'internalchats', {
        type: 'Thread',
        name: 'Shall we',
        parentChannelId: idOf(channel),
        parentMessageId: parent.id,
        initialMessage: [{ type: 'TextMessageBlock', text }],
      });
    const { id } = await start(ben, 'Yes');
    const { memberships = [] } = await ann.get<InternalChat>(`user/internalchats/${id}?$expand=Memberships`);
    // Both memberships have to name the thread as their chat, not the channel that it belongs to.
    expect(memberships.map(({ internalChatId }) => internalChatId)).toEqual([id, id]);
    // The parent message is sent again, now with the ID of its thread, before the first message in
    // the thread. Clients know by then where the thread belongs.
    await expect
      .poll(() => ann.heardOf('MessagePostedV2').map(({ message }) => message))
      .toMatchObject([
        { id: parent.id, childThreadId: id },
        { chatId: id, body: [{ text: 'Yes' }] },
      ]);
    expect(ann.heard[0]).toMatchObject({
      type: 'InternalChatCreated',
      internalChatId: id,
      chatType: 'Thread',
    });
    // The message already has a thread, so a second start returns that one and adds its text there
    // as a message. That is why the summary shows both people and ends with "Gladly".
    expect((await start(ann, 'Gladly')).id).toBe(id);
    expect(
      await ann.get<ChatThreadSummary[]>(`user/internalchats/${idOf(channel)}/threadsummaries`),
    ).toMatchObject([
      { id, participants: [ben.userId, ann.userId], lastMessage: { body: [{ text: 'Gladly' }] } },
    ]);
  });

  it('are gone for everybody once they are archived', async () => {
    await ann.send('POST', `${channel}/memberships`, { userIdsToAdd: [mara.userId] });
    // Being a member isn't enough to archive a channel. Afterwards it is gone even for its owner,
    // whose message gets a 404.
    expect((await mara.send('POST', `${channel}/archive`, null)).status).toBe(403);
    expect((await ann.send('POST', `${channel}/archive`, null)).status).toBe(204);
    await expect.poll(() => ben.heardOf('InternalChatArchived')[0]?.internalChatId).toBe(idOf(channel));
    expect((await ann.post(channel, 'Echo')).status).toBe(404);
  });

  it('can be found and joined when they are public, by people of their space only', async () => {
    const open = await ann.makeChannel(space, { type: 'Public', name: 'open' });
    const lea = await TestPerson.signIn(service, 'lea@northwind.example');
    // A public channel is open to the people of its space only, and to others it looks as if it
    // didn't exist. A private one looks the same to Mara, though she is in the space.
    expect((await lea.send('POST', `${open}/user/membership`, null)).status).toBe(404);
    expect((await mara.send('POST', `${channel}/user/membership`, null)).status).toBe(404);
    expect((await mara.send('POST', `${open}/user/membership`, null)).status).toBe(204);
    expect((await mara.post(open, 'Hello')).status).toBe(204);
  });

  it('disappear for people of the space who only look at them, when they close or end', async () => {
    const opened = { type: 'Public', name: 'open' } as const;
    // Mara joins neither channel, she can only see them because they are public.
    const [closed, ended] = [await ann.makeChannel(space, opened), await ann.makeChannel(space, opened)];
    expect((await ann.caller.send('PATCH', `api/v1/orgs/[org]/${closed}`, { type: 'Private' })).ok).toBe(
      true,
    );
    await ann.send('POST', `${ended}/archive`, null);
    const goneFor = (person: TestPerson) =>
      person.heardOf('InternalChatArchived').map(({ internalChatId }) => internalChatId);
    // For Mara a channel that becomes private disappears just like an archived one, so she gets
    // the same event for both, in the order of the changes.
    await expect.poll(() => goneFor(mara)).toEqual([idOf(closed), idOf(ended)]);
    // Ann is a member of both, so the closed channel stays for her and only the archived one goes.
    expect(goneFor(ann)).toEqual([idOf(ended)]);
  });
});
