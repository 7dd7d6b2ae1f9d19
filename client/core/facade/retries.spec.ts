/*
 * Checks the timing of `Retries` on a fake clock: how pauses grow and start over, and which
 * waiting tries are replaced, hurried or ended.
 */
import { HttpErrorResponse } from '@angular/common/http';

import { Retries } from './retries';

const failure = (status: number) => new HttpErrorResponse({ status });

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('loads again ever less often, and at once again after a success', async () => {
  const retries = new Retries();
  const times: number[] = [];
  let isDown = true;
  const start = Date.now();
  const load = async () => {
    times.push((Date.now() - start) / 1000);
    if (isDown) {
      retries.after(failure(429), load);
      throw failure(429);
    }
    retries.end();
  };
  await load().catch(() => undefined);
  await vi.advanceTimersByTimeAsync(180_000);
  // The pauses are 1, 2, 4, 8, 15, 30 and 60 s, and then stay at 60, which gives these sums.
  expect(times).toEqual([0, 1, 3, 7, 15, 30, 60, 120, 180]);

  isDown = false;
  await vi.advanceTimersByTimeAsync(600_000);
  expect(times.slice(9)).toEqual([240]);
  // `end` has removed the count, so the pause is 1 s again.
  retries.after(failure(500), load);
  await vi.advanceTimersByTimeAsync(1000);
  expect(times).toHaveLength(11);
});

it('has one try waiting for each thing, and none after a refusal or the end', async () => {
  const retries = new Retries();
  const load = vi.fn(() => Promise.resolve());
  retries.after(failure(500), load, 'a');
  // Replaces the first timer for 'a', so only one call comes, after 2 s.
  retries.after(failure(500), load, 'a');
  retries.after(failure(500), load, 'b');
  retries.after(failure(403), load, 'b');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(load).toHaveBeenCalledTimes(1);
  // The mock never calls `end` itself, so without this `hurry` would run 'a' once more.
  retries.end('a');
  retries.after(failure(500), load, 'c');
  retries.hurry();
  expect(load).toHaveBeenCalledTimes(2);
  retries.after(failure(500), load, 'c');
  retries.endAll();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(load).toHaveBeenCalledTimes(2);
});
