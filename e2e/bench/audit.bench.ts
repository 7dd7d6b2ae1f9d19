import { startService } from '../../service/service';
import { signInForTest } from '../../service/testing';
import { expect, test } from '../support/fixtures';
import { median, ms } from './measures';

const EVENTS = 100_000;
const PEOPLE = 5000;
const REPEATS = 7;

test('measures a page of the audit among 100,000 events', async () => {
  const service = await startService({ port: 0, data: 'memory' });
  const ann = await signInForTest(service, 'ann@northwind.example');
  service.context.db.run(
    `WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${EVENTS})
     INSERT INTO sign_in_events
       (id, org_id, user_id, name, event_type, status, happened_at, ip_address, location, words)
     SELECT n, ?, ?, 'Person ' || n % 500, 'Password Login', 'Success',
       strftime('%Y-%m-%dT%H:%M:%fZ', 1700000000 + n * 60, 'unixepoch'), '198.51.100.7', 'Unknown',
       'person ' || n % 500 || ' password login'
     FROM numbers`,
    ann.orgId,
    ann.userId,
  );
  const timeOf = async (filter: object, skip = 0) => {
    const times: number[] = [];
    for (let repeat = 0; repeat < REPEATS; repeat++) {
      const start = performance.now();
      const period = { fromDateTime: '2020-01-01T00:00:00.000Z', toDateTime: '2100-01-01T00:00:00.000Z' };
      const answer = await ann.send('POST', 'auditapi/v1/orgs/[org]/audit/events/search', {
        take: 100,
        skip,
        filter: { ...period, ...filter },
        sortBy: [{ columnName: 'EventDateTime', direction: 'descending' }],
      });
      await answer.text();
      times.push(performance.now() - start);
    }
    return median(times);
  };
  const [plain, deep, searched] = [
    await timeOf({}),
    await timeOf({}, EVENTS / 2),
    await timeOf({ searchText: 'nobody' }),
  ];
  console.log(`Audit page: ${ms(plain)}, in the middle ${ms(deep)}, with a search in vain ${ms(searched)}`);
  expect(Math.max(plain, deep, searched)).toBeLessThan(100);
  await service.close();
});

test('measures how long a message takes while an announcement goes out to 5,000 people', async () => {
  const service = await startService({ port: 0, data: 'memory', people: PEOPLE });
  const ann = await signInForTest(service, 'ann@northwind.example', 'Atlas Freight');
  const socket = await ann.listen();
  const path = 'api/v1/announcements';
  const created = await ann.send('POST', path, {
    name: 'News',
    body: [{ type: 'TextMessageBlock', text: 'For everybody' }],
    sendToPrimaryUsersOnly: true,
    fileIds: [],
  });
  const id = created.headers.get('Location')?.split('/').pop() ?? '';
  const chat = await ann.send('POST', 'api/v1/orgs/[org]/internalchats', {
    type: 'Direct',
    memberUserIds: [ann.userId],
  });
  const chatId = chat.headers.get('Location')?.split('/').pop() ?? '';

  const isDone = () =>
    service.context.db.get('SELECT 1 FROM announcement_recipients WHERE is_due LIMIT 1') === undefined;
  const start = performance.now();
  await ann.send('POST', `${path}/${id}/publish`);
  const publishing = performance.now() - start;
  const times: number[] = [];
  while (!isDone()) {
    const text = `Message ${times.length}`;
    const sent = performance.now();
    await ann.send('POST', `api/v1/orgs/[org]/internalchats/${chatId}/messages`, {
      body: [{ type: 'TextMessageBlock', text }],
    });
    while (!socket.events.some((event) => JSON.stringify(event).includes(`"${text}"`))) {
      await new Promise((resolve) => setTimeout(resolve, 1));
    }
    times.push(performance.now() - sent);
    socket.events.length = 0;
  }
  const total = (performance.now() - start) / 1000;
  console.log(
    `Announcement to ${PEOPLE} people: answered in ${ms(publishing)}, delivered in ${total.toFixed(1)} s; ` +
      `a message meanwhile: ${ms(median(times))}, at most ${ms(Math.max(...times))}`,
  );
  expect(median(times)).toBeLessThan(200);
  socket.close();
  await service.close();
});
