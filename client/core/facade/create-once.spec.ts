/*
 * Checks what `createOnce` does after a failed post: whether it looks for the record, as whom, and
 * what it finally returns or throws. A log of requests shows both the sender and whether a search
 * took place.
 */
import { HttpErrorResponse } from '@angular/common/http';

import { createOnce } from './create-once';

async function create(status: number, held: readonly string[]) {
  let sender = 'whoever is signed in by now';
  const requests: string[] = [];
  // Switches the sender only while the request is being started, as the `finally` runs before the
  // promise settles. The logs see 'Ann' because an async function runs synchronously up to its
  // first `await`.
  const asAnn = <Result>(request: () => Result): Result => {
    const outer = sender;
    sender = 'Ann';
    try {
      return request();
    } finally {
      sender = outer;
    }
  };
  const creating = createOnce(asAnn, {
    post: async () => {
      requests.push(`${sender} creates`);
      throw new HttpErrorResponse({ status });
    },
    known: [{ id: 'old' }],
    readAll: async () => {
      requests.push(`${sender} looks`);
      return held.map((id) => ({ id }));
    },
    // Together with `known` this leaves just 'new' as a match: 'old' was there before, and 'other'
    // is somebody else's.
    isMeant: ({ id }) => id !== 'other',
  });
  const end = await creating.catch((error: unknown) => (error as HttpErrorResponse).status);
  return { end, requests };
}

it.each([
  [
    'it is there though the answer was lost',
    504,
    ['old', 'other', 'new'],
    'new',
    ['Ann creates', 'Ann looks'],
  ],
  ['it was never created', 0, ['old', 'other'], 0, ['Ann creates', 'Ann looks']],
  ['the service has refused it', 403, ['old', 'new'], 403, ['Ann creates']],
])('%s', async (_what, status, held, end, requests) => {
  expect(await create(status, held)).toEqual({ end, requests });
});

it('keeps nobody waiting for long who is offline', async () => {
  vi.useFakeTimers();
  const creating = createOnce((request) => request(), {
    post: () => Promise.reject(new HttpErrorResponse({ status: 0 })),
    known: [],
    readAll: () => new Promise<never>(() => undefined),
    isMeant: () => true,
  });
  // The expectation is attached before the clock moves, so the rejection already has a handler
  // when it comes.
  const end = expect(creating).rejects.toMatchObject({ status: 0 });
  await vi.advanceTimersByTimeAsync(5000);
  await end;
  vi.useRealTimers();
});
