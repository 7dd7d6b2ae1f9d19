import { ShownMessage } from '../../shown-records';
import { bundled, messageMinuteKey } from './message-bundler';
import {
  MessageCache,
  emptyCache,
  isRefusedForGood,
  purged,
  superseded,
  wasServed,
  withEvent,
  withJumpServed,
  withPageFailed,
  withPageServed,
  withPageStarted,
} from './message-cache';
import { MessageEvent, edited, withReaction, withoutReaction } from '../message-events';

/** One message a minute; the number is its id as well. */
function message(number: number, fields: Partial<ShownMessage> = {}): ShownMessage {
  const createdDateTime = new Date(Date.UTC(2026, 0, 1, 0, number)).toISOString();
  return { id: `${number}`, chatId: 'c', userId: 'u', body: [], createdDateTime, ...fields };
}

const range = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => message(from + index));

const ids = ({ messages }: MessageCache) => messages.entities.map(({ id }) => Number(id));
const posted = (number: number): MessageEvent => ({ type: 'posted', message: message(number) });
const latest = (cache: MessageCache, page: ShownMessage[]) =>
  withPageServed(withPageStarted(cache), { items: 50 }, { messages: page, isShort: page.length < 50 });

describe('the messages of a chat', () => {
  it('stay in order and without repeats, whatever order pages and posts come in', () => {
    let cache = latest(emptyCache, range(81, 130));
    cache = withEvent(cache, posted(132));
    cache = withEvent(cache, posted(131));
    cache = withEvent(cache, posted(132));
    const older = { items: -50, timestampStart: message(81).createdDateTime };
    cache = withPageServed(withPageStarted(cache), older, {
      messages: range(31, 80).reverse(),
      isShort: false,
    });
    expect(ids(cache)).toEqual(range(31, 132).map(({ id }) => Number(id)));
    expect(cache.loadedAllMessages).toBe(false);
    expect(wasServed(cache, older)).toBe(true);
  });

  it('take no post that would lie behind a gap', () => {
    const past = withJumpServed(withPageStarted(emptyCache), {
      messages: range(10, 58),
      reachesOldest: false,
      reachesNewest: false,
    });
    expect(past).toMatchObject({ hasNewerMessagesToLoad: true, loadedAllMessages: false });
    expect(withEvent(past, posted(500))).toEqual(past);

    const recent = latest(emptyCache, range(100, 149));
    expect(withEvent(recent, posted(3))).toEqual(recent);
    const sentAgain = withEvent(recent, {
      type: 'posted',
      message: message(120, { childThreadId: 't' }),
    });
    expect(sentAgain.messages.entityMap.get('120')?.childThreadId).toBe('t');
  });

  it('learn from the next newer page that they have caught up', () => {
    const past = withJumpServed(withPageStarted(emptyCache), {
      messages: range(1, 25),
      reachesOldest: true,
      reachesNewest: false,
    });
    expect(past).toMatchObject({ hasNewerMessagesToLoad: true, loadedAllMessages: true });
    const newer = { items: 50, timestampStart: message(25).createdDateTime };
    const caughtUp = withPageServed(withPageStarted(past), newer, { messages: range(26, 30), isShort: true });
    expect(caughtUp).toMatchObject({ hasNewerMessagesToLoad: false, loadedAllMessages: true });
    expect(ids(withEvent(caughtUp, posted(31))).at(-1)).toBe(31);
  });

  it('keep what happened while a page was on its way', () => {
    let cache = withPageStarted(emptyCache);
    cache = withEvent(cache, posted(4));
    cache = withEvent(cache, { type: 'deleted', messageId: '2' });
    cache = withEvent(cache, {
      type: 'changed',
      messageId: '3',
      change: withReaction({ emoji: ':+1:', userId: 'u' }),
    });
    // The page's messages are older than the events above, which have to be applied to it again.
    cache = withPageServed(cache, { items: 50 }, { messages: range(1, 3), isShort: true });
    expect(ids(cache)).toEqual([1, 3, 4]);
    expect(cache.messages.entityMap.get('3')?.reactions).toHaveLength(1);
    expect(cache.eventsDuringLoad).toEqual([]);
  });

  it('stay on screen until the page that replaces them is there', () => {
    let cache = withPageStarted(superseded(latest(emptyCache, range(1, 3))));
    expect(ids(cache)).toEqual([1, 2, 3]);
    cache = withEvent(cache, posted(52));
    cache = withPageStarted(withPageFailed(cache, { items: 50 }, false));
    // The third message has been deleted unnoticed.
    const page = { messages: [message(2), ...range(4, 52)], isShort: false };
    cache = withPageServed(cache, { items: 50 }, page);
    expect([...ids(cache).slice(0, 2), ids(cache).at(-1)]).toEqual([2, 4, 52]);
  });

  it('keep the target of a jump marked when they are read again', () => {
    const served = (vm?: ShownMessage['vm']) => ({
      messages: [...range(1, 4), message(5, vm && { vm }), ...range(6, 9)],
      reachesOldest: true,
      reachesNewest: true,
    });
    const jumped = superseded(withJumpServed(withPageStarted(emptyCache), served({ isScrollTarget: true })));
    const again = [
      withJumpServed(withPageStarted(jumped), served()),
      withPageServed(withPageStarted(jumped), { items: 50 }, { ...served(), isShort: true }),
    ];
    expect(again.map(({ messages }) => messages.entityMap.get('5')?.vm?.isScrollTarget)).toEqual([
      true,
      true,
    ]);
  });

  it('tell a purge by its generation', () => {
    const cache = latest(emptyCache, range(1, 3));
    expect(purged(cache)).toMatchObject({ cacheGeneration: 1, loadedSomeMessages: false, pagesInFlight: 0 });
    expect(ids(purged(cache))).toEqual([]);
  });

  it('give an edited block a new id and keep every other record as it is', () => {
    const cache = latest(emptyCache, [
      message(1, { body: [{ type: 'TextMessageBlock', text: 'a' }] }),
      message(9),
    ]);
    const change = edited({ body: [{ type: 'TextMessageBlock', text: 'b' }] }, '2026-01-02T00:00:00.000Z');
    const after = withEvent(cache, { type: 'changed', messageId: '1', change });
    expect(after.messages.entityMap.get('1')?.body[0]).toMatchObject({
      id: '1-0-2026-01-02T00:00:00.000Z',
      text: 'b',
    });
    expect(after.messages.entityMap.get('9')).toBe(cache.messages.entityMap.get('9'));
  });
});

it('asks again for pages whose failure may pass', () => {
  const older = { items: -50, timestampStart: '2026' };
  expect([500, 403, 503, 429, 404, undefined].map((status) => isRefusedForGood(status, older))).toEqual([
    true,
    true,
    false,
    false,
    false,
    false,
  ]);
  expect(isRefusedForGood(500, { items: 50 })).toBe(false);
});

it('bundles one author within one minute of UTC, but no replies and no bots', () => {
  const at = (time: string, fields: Partial<ShownMessage> = {}) =>
    message(0, { id: time, createdDateTime: `2026-01-01T10:${time}.000Z`, ...fields });
  const flags = bundled([
    at('00:01'),
    at('00:59'),
    at('01:00'),
    at('01:01', { replyToMessageId: 'x' }),
    at('01:02'),
    at('01:03', { userId: 'v' }),
    at('01:04', { userId: 'v' }),
  ]).map(({ vm }) => Number(vm?.bundleWithPrevious));
  expect(flags).toEqual([0, 1, 0, 0, 0, 0, 1]);
  expect(messageMinuteKey('2026-01-01T00:05:09.000Z')).toBe('2026-0-1-0-5');
});

it('adds a reaction once and drops it with its last person', () => {
  const thumb = { emoji: ':+1:', userId: 'a' };
  const once = withReaction(thumb)(message(1));
  expect(withReaction(thumb)(once)).toBe(once);
  const both = withReaction({ ...thumb, emoji: ':+1::skin-tone-2:' })(once);
  expect(both.reactions).toHaveLength(2);
  expect(withoutReaction(thumb)(both).reactions?.map(({ emoji }) => emoji)).toEqual([':+1::skin-tone-2:']);
});
