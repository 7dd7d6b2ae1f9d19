import { afterAll, beforeAll, expect, it } from 'vitest';

import type { RecentSearchSummary, SearchFilter, SearchResultsPage } from '@common/protocol/search-records';

import { RunningService } from '../../service';
import { startForTest } from '../../testing';
import { insertMessage } from '../messages/message';
import { TestPerson, idOf } from '../testing';

let service: RunningService;
let ann: TestPerson;
let ben: TestPerson;
let space: string;
let channel: string;

beforeAll(async () => {
  service = await startForTest();
  [ann, ben] = await TestPerson.signInAll(service, 'ann', 'ben');
  space = (await ann.send('POST', 'spaces', { name: 'Search' })).id;
  channel = await ann.makeChannel(space);
});
afterAll(() => service.close());

async function search(person: TestPerson, filter: Partial<SearchFilter>, kind = 'messages') {
  const answer = await person.caller.send('POST', `api/v1/orgs/[org]/search/${kind}`, {
    fromUserIds: [],
    spaceIds: [space],
    channelIds: [],
    includeDms: false,
    skip: 0,
    top: 10,
    ...filter,
  });
  return (await answer.json()) as SearchResultsPage;
}

it('finds words as they are now, only for those who may read them', async () => {
  await ann.post(channel, 'The **crème brûlée** is in <#x|kitchen>, not "in the lab" OR anywhere');
  const message = await ann.newest(channel);
  expect(await search(ann, { searchText: 'BRULEE cre' })).toMatchObject({
    totalCount: 1,
    results: [
      {
        channelId: idOf(channel),
        messageId: message.id,
        searchHighlights: [expect.stringContaining('**crème** **brûlée**')],
      },
    ],
  });
  expect((await search(ann, { searchText: 'brulee', fromUserIds: [ben.userId] })).totalCount).toBe(0);
  expect((await search(ben, { searchText: 'brulee' })).totalCount).toBe(0);
  expect((await search(ann, { searchText: '" OR *' })).totalCount).toBe(1);

  const body = [{ type: 'TextMessageBlock', text: 'Sorry, it was flan' }];
  await ann.send('PUT', `${channel}/messages/${message.id}`, { body });
  expect((await search(ann, { searchText: 'brulee' })).totalCount).toBe(0);
  await ann.send('DELETE', `${channel}/messages/${message.id}`);
  expect((await search(ann, { searchText: 'flan' })).totalCount).toBe(0);
});

it('obeys all filters together, also for messages that came in long after their time', async () => {
  await ann.post(channel, 'A heron today');
  const old = { ...(await ann.newest(channel)), id: 'imported', createdDateTime: '2020-05-05T09:00:00.000Z' };
  insertMessage(service.context.db, old);
  const found = async (filter: Partial<SearchFilter>) =>
    (await search(ann, { searchText: 'heron', ...filter })).results.map(({ messageId }) => messageId);
  expect(await found({ toDateTime: '2020-12-31T00:00:00.000Z' })).toEqual(['imported']);
  expect(await found({ fromDateTime: '2021-01-01T00:00:00.000Z' })).toHaveLength(1);
  const inChannel = { channelIds: [idOf(channel)] };
  expect(await found(inChannel)).toHaveLength(2);
  expect(await found({ ...inChannel, spaceIds: [], includeDms: true })).toEqual([]);
});

it('keeps asterisks of the text apart from its marks, and narrows by the first words of a page', async () => {
  await ann.post(channel, 'Stars: `**bold**` and `*hazel*`, 2**3');
  const [hit] = (await search(ann, { searchText: 'hazel' })).results;
  const excerpt = hit?.searchHighlights[0] ?? '';
  expect(excerpt.match(/\*\*(.+?)\*\*/g)).toEqual(['**hazel**']);
  expect(excerpt.replaceAll('**', '').replaceAll('\u2060', '')).toBe('Stars: **bold** and *hazel*, 2**3');

  const page = `hazel stars ${Array.from({ length: 3000 }, (_, index) => `h ha ${index}`).join(' ')}`;
  expect((await search(ann, { searchText: page })).totalCount).toBe(0);
  expect((await search(ann, { searchText: 'h ha haz hazel s st' })).totalCount).toBe(1);
});

it.each([
  ['明日の会議は東京で行います', '会議', '明日の**会議**は東京で行います'],
  ['明日の会議は東京で行います', '東京で', '明日の会議は**東京で**行います'],
  ['明日の会議は東京で行います', '京東', undefined],
  ['下載PDF文件', 'pdf', '下載**PDF**文件'],
  ['พรุ่งนี้มีประชุมที่กรุงเทพ', 'ประชุม', 'พรุ่งนี้มี**ประชุม**ที่กรุงเทพ'],
  ['อาหารดี', 'ดี', 'อาหาร**ดี**'],
  ['อาหารดี', 'ดา', undefined],
  ['Ask the ＡＢＣ bank', 'abc', 'Ask the **ＡＢＣ** bank'],
  ['Ask the ABC bank', 'ＡＢＣ', 'Ask the **ABC** bank'],
  ['Ask the ＡＢＣ bank', 'bank abc', 'Ask the **ＡＢＣ** **bank**'],
  ['नमस्ते दुनिया', 'नमस्ते', '**नमस्ते** दुनिया'],
  ['Version 12.5 is out', '12.5', 'Version **12.5** is out'],
  ['Room 12 is free at 5', '12.5', undefined],
  ['We write C++ and Rust', 'C++', 'We write **C++** and Rust'],
  ['Come and see', 'c++', undefined],
  ["That isn't the right time", "isn't", "That **isn't** the right time"],
  ['A well-known place', 'well-kn pla', 'A **well-known** **place**'],
])('finds in "%s" what "%s" means', async (text, searchText, excerpt) => {
  await ann.post(channel, text);
  const { id } = await ann.newest(channel);
  const { results } = await search(ann, { searchText });
  expect(results.find(({ messageId }) => messageId === id)?.searchHighlights[0]).toBe(excerpt);
  await ann.send('DELETE', `${channel}/messages/${id}`);
});

it('finds what can be read in cards, but not their addresses', async () => {
  await ann.post(channel, 'x');
  insertMessage(service.context.db, {
    ...(await ann.newest(channel)),
    id: 'card',
    createdDateTime: '2020-06-06T09:00:00.000Z',
    body: [
      {
        type: 'IntegrationCardBlock',
        title: 'Build 4711 failed',
        fields: [{ label: 'Branch', value: 'capybara' }],
        url: 'https://builds.example/wombat',
      },
      { type: 'CalendarEventBlock', kind: 'Invited', event: { title: 'Retreat', location: 'Sintra' } },
    ],
  });
  const count = async (searchText: string) => (await search(ann, { searchText })).totalCount;
  expect([await count('capybara 4711'), await count('sintra'), await count('wombat')]).toEqual([1, 1, 0]);
});

it('leaves files and mentions of more than a week ago out of the summary', async () => {
  const before = await ann.get<RecentSearchSummary>('search/recents/summary');
  const weekAgo = new Date(Date.now() - 7 * 24 * 60 * 60_000).toISOString();
  const { mentions } = before;
  expect(mentions.length).toBeGreaterThan(0);
  expect(mentions.every(({ createdDateTime }) => createdDateTime >= weekAgo)).toBe(true);

  const long = '2020-01-01T00:00:00.000Z';
  service.context.db.run('UPDATE chat_files SET listed_at = ? WHERE listed_at IS NOT NULL', long);
  const after = await ann.get<RecentSearchSummary>('search/recents/summary');
  expect(before.receivedFiles.length).toBeGreaterThan(0);
  expect(after.receivedFiles).toEqual([]);
});

it('finds files by their names and remembers what somebody looked for', async () => {
  const found = await search(ann, { searchText: 'VALLEY.p', spaceIds: [], channelIds: [] }, 'files');
  expect(found.totalCount).toBe(0);
  const spaceIds = (await ann.get<{ id: string }[]>('spaces')).map(({ id }) => id);
  const everywhere = await search(ann, { searchText: 'VALLEY.p', spaceIds }, 'files');
  expect(everywhere.results).toMatchObject([{ searchHighlights: ['in-the-**valley.p**ng'] }]);

  service.context.db.run(
    `UPDATE chat_files SET record = json_set(record, '$.fileName', 'Übersicht_März_2027_final.pdf')
     WHERE record ->> 'fileName' LIKE 'in-the-valley%'`,
  );
  const pieces = await search(ann, { searchText: 'ubersicht  FINAL mar', spaceIds }, 'files');
  expect(pieces.results).toMatchObject([{ searchHighlights: ['**Übersicht**_**Mär**z_2027_**final**.pdf'] }]);

  await ann.send('DELETE', 'search/recents');
  for (const searchText of ['f', 'fl', 'flan', 'cow']) {
    await search(ann, { searchText });
  }
  // Belongs to a search whose messages have come before.
  await search(ann, { searchText: 'flan' }, 'files');
  const recent = await ann.get<RecentSearchSummary>('search/recents/summary');
  expect(recent.searches.map(({ searchText }) => searchText)).toEqual(['cow', 'flan']);

  // The person may be removing one from a list that was read before they ran it again.
  await search(ann, { searchText: 'flan' });
  await ann.send('DELETE', `search/recents/${recent.searches[1]?.id}`);
  const left = await ann.get<RecentSearchSummary>('search/recents/summary');
  expect(left.searches.map(({ searchText }) => searchText)).toEqual(['cow']);
});
