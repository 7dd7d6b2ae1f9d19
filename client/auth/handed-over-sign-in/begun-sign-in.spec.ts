/*
 * Checks with a fake clock that one mark lets a single `take` succeed and no longer counts after
 * 16 minutes.
 */
import { BegunSignIn } from './begun-sign-in';

it('expects one way back from a provider, for a quarter of an hour', () => {
  vi.useFakeTimers();
  expect(BegunSignIn.take()).toBe(false);
  BegunSignIn.mark();
  expect([BegunSignIn.take(), BegunSignIn.take()]).toEqual([true, false]);
  BegunSignIn.mark();
  vi.advanceTimersByTime(16 * 60_000);
  expect(BegunSignIn.take()).toBe(false);
  vi.useRealTimers();
});
