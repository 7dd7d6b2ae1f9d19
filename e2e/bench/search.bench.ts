import type { SearchResultsPage } from '@common/protocol/search-records';

import { signInForTest } from '../../service/testing';
import { test } from '../support/fixtures';
import { median, ms } from './measures';

const MESSAGES = 200_000;
const SEARCHES = 15;
const WORDS = [
  ...['release', 'plan', 'today', 'table', 'invoice', 'customer', 'weekly', 'summary', 'house', 'tree'],
  ...['apple', 'budget', 'orange', 'team', 'status', 'report', 'lunch', 'harbour', 'kitchen', 'window'],
];

test('measures a search over 200,000 messages', async ({ service }) => {
  const { db } = service.context;
  const ann = await signInForTest(service, 'ann@northwind.example');
  const spaces = await ann.get<{ id: string }[]>('api/v1/orgs/[org]/spaces');
  db.transaction(() => {
    db.run(
      `WITH RECURSIVE numbers (number) AS (SELECT 1 UNION ALL SELECT number + 1 FROM numbers LIMIT ?1),
         own (id, position, total) AS (
           SELECT chats.id, row_number() OVER () - 1, count(*) OVER ()
           FROM chats JOIN memberships ON place_id = members_id WHERE user_id = ?2)
       INSERT INTO messages (id, chat_id, created_at, author_id, record)
       SELECT 'bench-' || number, own.id,
         strftime('%Y-%m-%dT%H:%M:%fZ', 'now', '+' || (number / 1000.0) || ' seconds'), ?2, '{}'
       FROM numbers JOIN own ON position = number % total ORDER BY number`,
      MESSAGES,
      ann.userId,
    );
    const rows = db.all<{ rowid: number }>("SELECT rowid FROM messages WHERE id LIKE 'bench-%'");
    for (const [index, { rowid }] of rows.entries()) {
      const words = Array.from({ length: 12 }, (_, place) => WORDS[(index * 7 + place * place * 3) % 20]);
      const text = index % 10 ? `${words.join(' ')} everywhere` : words.join(' ');
      db.run('INSERT INTO message_texts (rowid, text) VALUES (?, ?)', rowid, text);
    }
  });

  const measured: Record<string, object> = {};
  for (const searchText of ['everywhere', 'e', 'harbour', 'weekly summary']) {
    const times: number[] = [];
    let totalCount = 0;
    for (let run = 0; run < SEARCHES; run++) {
      const start = performance.now();
      const answer = await ann.send('POST', 'api/v1/orgs/[org]/search/messages', {
        searchText,
        spaceIds: spaces.map(({ id }) => id),
        includeDms: true,
      });
      ({ totalCount } = (await answer.json()) as SearchResultsPage);
      times.push(performance.now() - start);
    }
    measured[searchText] = {
      hits: totalCount,
      'page and total': ms(median(times)),
      // What it takes on a machine that does nothing else.
      fastest: ms(Math.min(...times)),
    };
  }
  console.table(measured);
});
