import type {
  RecentSearchSummary,
  SearchFilter,
  SearchResultsPage,
} from '@client/core/records/search-records';
import { afterAll, beforeAll, expect, it } from 'vitest';

import { RunningService, startService } from '../../service';
import { TestPerson, idOf } from '../testing';

let service: RunningService;
let ann: TestPerson;
let ben: TestPerson;
let space: string;
let channel: string;

beforeAll(async () => {
  service = await startService({ port: 0, data: 'memory' });
  ann = await TestPerson.signIn(service, 'ann@northwind.example');
  ben = await TestPerson.signIn(service, 'ben@northwind.example');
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

it('finds files by their names and remembers what somebody looked for', async () => {
  const found = await search(ann, { searchText: 'VALLEY.p', spaceIds: [], channelIds: [] }, 'files');
  expect(found.totalCount).toBe(0);
  const spaceIds = (await ann.get<{ id: string }[]>('spaces')).map(({ id }) => id);
  const everywhere = await search(ann, { searchText: 'VALLEY.p', spaceIds }, 'files');
  expect(everywhere.results).toMatchObject([{ searchHighlights: ['in-the-**valley.p**ng'] }]);

  await ann.send('DELETE', 'search/recents');
  for (const searchText of ['f', 'fl', 'flan', 'cow']) {
    await search(ann, { searchText });
  }
  const recent = await ann.get<RecentSearchSummary>('search/recents/summary');
  expect(recent.searches.map(({ searchText }) => searchText)).toEqual(['cow', 'flan']);
  expect(recent.receivedFiles.length).toBeGreaterThan(0);
  expect(recent.mentions.length).toBeGreaterThan(0);
});
