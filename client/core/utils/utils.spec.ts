import { Subject } from 'rxjs';

import { FileUtils } from '../files/file-utils';
import { fallbackAvatarKey } from '../notifications/org-image';
import { fromBase64Url, toBase64Url } from './web/base64url';
import { initialOf } from './initial-of';
import { JwtUtils } from './web/jwt-utils';
import { ObjectUtils } from './object-utils';
import { PromiseUtils } from './async/promise-utils';
import { sortByText } from './sorting';
import { debounceByKey, debounceOnKeyChange, throttleByKey } from './async/stream-operators';
import { StringUtils } from './string-utils';

it.each([
  [0, '0 bytes'],
  [1023, '1023 bytes'],
  [1024, '1.0 KB'],
  [10_239, '10.0 KB'],
  [1_048_575, '1024 KB'],
  [10 * 1024 * 1024, '10 MB'],
  [5000 * 1024 ** 4, '5000 TB'],
])('%i bytes are shown as %s', (bytes, text) => {
  expect(FileUtils.formatFileSize(bytes)).toBe(text);
});

it.each([
  ['and so on...', 'and so on'],
  ['(see above)', '(see above'],
  ['“quoted” … !', '“quoted'],
  ['plain', 'plain'],
])('"%s" loses its end marks', (text, stripped) => {
  expect(StringUtils.stripTrailingPunctuation(text)).toBe(stripped);
});

it.each([
  [[1, { a: [2] }], [1, { a: [2] }], true],
  [{ a: undefined }, { b: undefined }, false],
  [{ a: 1 }, { a: 1, b: 2 }, false],
  [null, {}, false],
])('%j and %j are equal: %s', (a, b, expected) => {
  expect(ObjectUtils.deepEqual(a, b)).toBe(expected);
});

it('texts are sorted without regard to case; equal ones follow the tie key upwards', () => {
  const items = [
    { name: 'beta', id: '2' },
    { name: 'Beta', id: '1' },
    { name: 'alpha', id: '3' },
    { name: undefined, id: '4' },
  ];
  const ids = (descending: boolean) => sortByText(items, 'name', descending, 'id').map(({ id }) => id);
  expect(ids(true)).toEqual(['1', '2', '3', '4']);
  expect(ids(false)).toEqual(['4', '3', '1', '2']);
});

it('tokens are read through the characters that base64 shares with addresses', () => {
  const bytes = Uint8Array.from([251, 255, 254, 62, 63]);
  expect(toBase64Url(bytes.buffer)).toBe('-__-Pj8');
  expect(fromBase64Url('-__-Pj8')).toEqual(bytes);
  expect(JwtUtils.getPersonId('a.eyJwZXJzb25faWQiOiI_Pz8-Pj4ifQ.c')).toBe('???>>>');
  expect(JwtUtils.isExpired('no token')).toBe(true);
});

it('a pool keeps to its limit and to the order of its tasks', async () => {
  let running = 0;
  let most = 0;
  const task = (value: number) => async () => {
    most = Math.max(most, ++running);
    await new Promise((resolve) => setTimeout(resolve, 5 - value));
    running--;
    return value;
  };
  await expect(PromiseUtils.promisePool([0, 1, 2, 3].map(task), 2)).resolves.toEqual([0, 1, 2, 3]);
  expect(most).toBe(2);
});

describe('streams', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  it('wait for each key by itself, and drop what waits at their end', () => {
    const source = new Subject<string>();
    const heard: string[] = [];
    source.pipe(debounceByKey(100, (value) => value[0])).subscribe((value) => heard.push(value));
    source.next('a1');
    vi.advanceTimersByTime(60);
    source.next('b1');
    source.next('a2');
    vi.advanceTimersByTime(100);
    source.next('a3');
    source.complete();
    vi.advanceTimersByTime(100);
    expect(heard).toEqual(['b1', 'a2']);
  });

  it('pass on the first and the latest of each key, also at their end', () => {
    const source = new Subject<string>();
    const heard: string[] = [];
    source.pipe(throttleByKey(100, (value) => value[0])).subscribe((value) => heard.push(value));
    ['a1', 'a2', 'a3', 'b1', 'b2', 'c1'].forEach((value) => source.next(value));
    expect(heard).toEqual(['a1', 'b1', 'c1']);
    source.complete();
    vi.advanceTimersByTime(100);
    expect(heard).toEqual(['a1', 'b1', 'c1', 'a3', 'b2']);
  });

  it('save a form after a pause in the typing, and at once for the rest', () => {
    const form = new Subject<{ name: string; isOpen: boolean }>();
    const saved: unknown[] = [];
    form
      .pipe(debounceOnKeyChange(['name'], { name: '', isOpen: false }))
      .subscribe(([, current]) => saved.push(current.name));
    form.next({ name: 'a', isOpen: false });
    vi.advanceTimersByTime(499);
    form.next({ name: 'ab', isOpen: false });
    vi.advanceTimersByTime(499);
    expect(saved).toEqual([]);
    vi.advanceTimersByTime(1);
    form.next({ name: 'ab', isOpen: true });
    vi.advanceTimersByTime(0);
    expect(saved).toEqual(['ab', 'ab']);
  });
});

it.each([
  ['northwind', 'fallback-2-N'],
  ['👩🏽‍🚀 Space', 'fallback-2-👩🏽‍🚀'],
  ['', 'fallback-2-?'],
])('the letter picture of "%s" has the key %s', (name, key) => {
  expect(fallbackAvatarKey(2, name)).toBe(key);
});

it.each([
  ['mara', 'm'],
  ['𝒜da', '𝒜'],
  ['👩🏽‍🚀 Ola', '👩🏽‍🚀'],
  ['e\u0301lodie', 'e\u0301'],
])('shows the whole first character of %s', (name, initial) => {
  expect(initialOf(name)).toBe(initial);
});
