/*
 * Drives `Loader` and `PagedLoader` with fake timers, so that a test decides when a request is
 * answered, refused or overtaken by an event. `setUp` records reads in `requests` together with
 * the functions that settle them, and its default `write` fills a plain `store`. A test asks for
 * keys, lets pending work run with `soon`, settles requests by index and compares what was asked,
 * written and reported. The indexes follow the order of sending, so one additional request shifts
 * those after it. The paged test brings its own reading and takes only the generation from
 * `setUp`.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';

import { ServiceBus } from '../bus/service-bus';
import { FeedbackRecorder, provideFeedbackRecorder } from '../feedback/testing/feedback-recorder';
import { LoggerService } from '../logging/logger.service';
import { Generation } from './generation';
import { Loader, Reading } from './loader';
import { PagedLoader } from './paged-loader';

type Names = Readonly<Record<string, string>>;

function setUp(reading: Partial<Reading<string, Names>> = {}) {
  const feedback = new FeedbackRecorder();
  TestBed.configureTestingModule({
    providers: [provideFeedbackRecorder(feedback), { provide: LoggerService, useValue: { error: vi.fn() } }],
  });
  const requests: { keys: string[]; answer: (names: Names) => void; fail: (status: number) => void }[] = [];
  const store: Record<string, string> = {};
  const generation = new Generation();
  const loader = TestBed.runInInjectionContext(
    () =>
      new Loader<string, Names>(
        {
          // The promise stays open until a test calls `answer` or `fail`, so events can be placed
          // between sending and answering.
          read: (keys) =>
            new Promise((answer, reject) =>
              requests.push({
                keys: [...keys],
                answer,
                fail: (status) => reject(new HttpErrorResponse({ status })),
              }),
            ),
          // Touches only the keys that the loader passes, so a dropped key keeps its value. A key
          // that the answer lacks becomes an empty string.
          write: (names, keys) => keys.forEach((key) => (store[key] = names[key] ?? '')),
          failure: 'Failed to load names',
          ...reading,
        },
        generation,
      ),
  );
  // Joins without a separator: a request for 'a' and 'b' reads 'ab', which is unambiguous only
  // while keys have one letter.
  const asked = () => requests.map(({ keys }) => keys.join(''));
  return { loader, requests, asked, store, generation, feedback };
}

/**
 * Lets pending promise callbacks run without moving the clock, so retries that wait for a pause
 * stay where they are.
 */
const soon = () => vi.advanceTimersByTimeAsync(0);

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('asks once for what many want, and not for what is there', async () => {
  const { loader, requests, asked, store } = setUp({ collectMs: 10 });
  // The second call starts the 10 ms anew and adds only 'c' to the batch, since 'b' is already
  // wanted.
  const [first, second] = [loader.load('a', 'b', 'a'), loader.load('b', 'c')];
  await vi.advanceTimersByTimeAsync(10);
  const third = loader.load('a', 'd');
  expect(loader.status('a')).toBe('loading');
  await vi.advanceTimersByTimeAsync(10);
  expect(asked()).toEqual(['abc', 'd']);
  requests[0]?.answer({ a: 'Ann', b: 'Ben', c: 'Cem' });
  requests[1]?.answer({ d: 'Dan' });
  await Promise.all([first, second, third, loader.load('a')]);
  expect(asked()).toHaveLength(2);
  expect(store).toEqual({ a: 'Ann', b: 'Ben', c: 'Cem', d: 'Dan' });
  expect([loader.status('d'), loader.status('e')]).toEqual(['there', 'not asked']);
  // This request stays open: `status` turns to 'loading' at once, while `firstStatus` goes by what
  // has been read before.
  void loader.refreshOrJoin('d');
  expect([loader.status('d'), loader.firstStatus('d')]).toEqual(['loading', 'there']);
});

it('lets no answer overwrite an event that came while it was on its way', async () => {
  const { loader, requests, asked, store } = setUp();
  const loaded = loader.load('a', 'b');
  await soon();
  store['a'] = 'Anna';
  // Takes 'a' out of the round's good keys, so the first answer writes only 'b'. `loaded` resolves
  // after the second request for 'a'.
  loader.changed('a');
  requests[0]?.answer({ a: 'Ann', b: 'Ben' });
  await soon();
  expect(store).toEqual({ a: 'Anna', b: 'Ben' });
  expect(asked()).toEqual(['ab', 'a']);
  requests[1]?.answer({ a: 'Anna Lee' });
  await loaded;
  expect(store['a']).toBe('Anna Lee');
  // No request is under way, so nothing has to be read again: the event carries the newest data.
  loader.changed('a');
  await soon();
  expect(asked()).toHaveLength(2);
});

it('keeps nobody waiting in a storm of events, and reads how it ended', async () => {
  const { loader, requests, store } = setUp();
  const loaded = loader.load('a');
  // Answers 0, 1 and 2 are dropped. The fourth request has `dropped` at 3, so '3' is written
  // despite the event and `loaded` resolves, while a fifth request reads the last change.
  for (let event = 0; event < 4; event++) {
    await soon();
    loader.changed('a');
    requests[event]?.answer({ a: `${event}` });
  }
  await loaded;
  expect([store['a'], requests.length]).toEqual(['3', 5]);
  requests[4]?.answer({ a: 'calm' });
  await soon();
  expect([store['a'], requests.length]).toEqual(['calm', 5]);
});

it('sees by itself what events have changed in the store, and reads again what has left it', async () => {
  const held: Record<string, string> = { a: 'Ann', b: 'Ben' };
  const { loader, requests, asked } = setUp({
    held: (key) => held[key],
    write: (names, keys) => keys.forEach((key) => (held[key] = names[key] ?? '')),
  });
  const loaded = loader.load('a', 'b', 'c');
  await soon();
  held['a'] = 'Anna';
  // 'a' now holds another value than at sending, so it is read again at once. 'b' is gone: its
  // answer is dropped, and only the next `load` asks for it. 'c' was absent before and after, so
  // it is written.
  delete held['b'];
  requests[0]?.answer({ a: 'Ann', b: 'Ben', c: 'Cem' });
  await soon();
  expect([asked(), held]).toEqual([['abc', 'a'], { a: 'Anna', c: 'Cem' }]);
  requests[1]?.answer({ a: 'Anna Lee' });
  await loaded;
  void loader.load('a', 'b', 'c');
  await soon();
  expect(asked()).toEqual(['abc', 'a', 'b']);
});

it('tells of a failure once, tries again by itself, and takes no for an answer', async () => {
  const refused: string[] = [];
  const { loader, requests, asked, feedback } = setUp({ onRefusal: (keys) => refused.push(...keys) });
  const ended = loader.load('a');
  await soon();
  requests[0]?.fail(503);
  await ended;
  expect(loader.status('a')).toBe('failed');
  await vi.advanceTimersByTimeAsync(1000);
  // A screen goes on offering to try again, until somebody does.
  expect([loader.status('a'), requests.length]).toEqual(['failed', 2]);
  // Joins the retry under way instead of sending another request, but turns the status from
  // 'failed' to 'loading'.
  void loader.load('a');
  expect([loader.status('a'), requests.length]).toEqual(['loading', 2]);
  // The second failure in a row brings no new toast, and the pause grows from 1000 to 2000 ms.
  requests[1]?.fail(429);
  await vi.advanceTimersByTimeAsync(2000);
  requests[2]?.answer({ a: 'Ann' });
  await soon();
  expect(loader.status('a')).toBe('there');
  expect(feedback.errors.map(({ message }) => message)).toEqual(['Failed to load names']);

  void loader.load('b');
  await soon();
  requests[3]?.fail(403);
  // Far longer than the longest pause of 60 s, so a retry of 'b' would show up here.
  await vi.advanceTimersByTimeAsync(600_000);
  expect(asked()).toEqual(['a', 'a', 'a', 'b']);
  expect(refused).toEqual(['b']);
  expect(feedback.errors).toHaveLength(2);
});

it('tells nothing of what is refused to a visitor who is being taken home', async () => {
  const { loader, requests, feedback } = setUp();
  void loader.load('a');
  await soon();
  // Raises the loader's count of failures, so the refusal no longer counts as the first in a row.
  TestBed.inject(ServiceBus).publish('VisitEnded');
  requests[0]?.fail(403);
  await soon();
  expect([loader.status('a'), feedback.errors]).toEqual(['failed', []]);
});

it('writes nothing into another session, and finishes all the same', async () => {
  // With one key per request, 'b' has to wait for the answer to 'a'. By then the session is
  // another one, so `requestAll` stops before sending it.
  const { loader, requests, store, generation } = setUp({ mostKeys: 1 });
  const ended = loader.load('a', 'b');
  await soon();
  generation.onReset();
  requests[0]?.answer({ a: 'Ann' });
  await ended;
  expect([store, requests.length, loader.status('a')]).toEqual([{}, 1, 'not asked']);
});

it('reads again after an outage: at once what is on screen, the rest when it is wanted', async () => {
  const { loader, requests, asked, store, generation } = setUp({ isShown: (key) => key === 'a' });
  const answer = async (names: Names) => {
    await soon();
    requests.at(-1)?.answer(names);
    await soon();
  };
  void loader.load('a', 'b');
  await answer({ a: 'Ann', b: 'Ben' });
  void loader.load('c');
  await soon();
  // 'a' is on screen and goes out synchronously. The restarted 'c' follows a promise callback
  // later, hence the order 'a', 'c'. 'b' is only marked as outdated.
  generation.onReload();
  await soon();
  // What waits for the lost connection is asked for once more, and its own answer no longer counts.
  expect(asked()).toEqual(['ab', 'c', 'a', 'c']);
  requests[1]?.answer({ c: 'too old' });
  await soon();
  expect(store['c']).toBeUndefined();
  requests[2]?.answer({ a: 'Anna' });
  requests[3]?.answer({ c: 'Cem' });
  void loader.load('b');
  await answer({ b: 'Bea' });
  expect(store).toEqual({ a: 'Anna', b: 'Bea', c: 'Cem' });
});

it('gets a list page by page, and begins anew after an outage', async () => {
  const { generation } = setUp();
  let list: number[] = [];
  let isShown = false;
  const numbers = TestBed.runInInjectionContext(
    () =>
      new PagedLoader<readonly number[], number>(
        {
          read: async (cursor = 0) => [cursor, cursor + 1],
          nextOf: ([first = 0]) => (first < 2 ? first + 2 : undefined),
          write: (page, isFirst) => (list = isFirst ? [...page] : [...list, ...page]),
          isShown: () => isShown,
        },
        generation,
      ),
  );
  // Both calls join one request; two separate ones would have appended a page twice.
  await Promise.all([numbers.loadMore(), numbers.loadMore()]);
  expect(list).toEqual([0, 1]);
  await numbers.loadMore();
  // Sends nothing: the page [2, 3] has no next cursor, so `hasMore` is already false.
  await numbers.loadMore();
  expect([list, numbers.hasMore()]).toEqual([[0, 1, 2, 3], false]);
  isShown = true;
  // The cursor is reset before the loader reads again, so [0, 1] comes as a first page and
  // replaces the list.
  generation.onReload();
  await soon();
  expect([list, numbers.hasMore()]).toEqual([[0, 1], true]);
});
