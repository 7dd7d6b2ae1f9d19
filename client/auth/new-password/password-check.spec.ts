/*
 * Drives PasswordCheck with fake timers and a judge whose promises the tests settle by hand. Each
 * test gets its own check from setUp, with helpers that type an entry and let time pass, or
 * deliver the verdict on a given password, and a list of what the judge was asked.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { PasswordStrengthResult } from '@client/core/sign-in/password-strength';

import { PasswordCheck } from './password-check';

function setUp() {
  vi.useFakeTimers();
  const answers = new Map<string, (result: PasswordStrengthResult) => void>();
  const entry = signal({ password: '' });
  const asked: string[] = [];
  const judge = ({ password }: { password: string }) => {
    asked.push(password);
    return new Promise<PasswordStrengthResult>((resolve) => answers.set(password, resolve));
  };
  const check = TestBed.runInInjectionContext(() => new PasswordCheck(entry, judge));
  // Runs the effect with the empty entry. Without this, the first typed password would count as
  // the first entry and would not be judged.
  TestBed.tick();
  const type = async (password: string, ms: number) => {
    entry.set({ password });
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(ms);
  };
  const answer = async (password: string, validPassword: boolean) => {
    answers.get(password)?.({ validPassword, passwordErrors: validPassword ? [] : [{ label: password }] });
    await vi.advanceTimersByTimeAsync(0);
  };
  return { check, type, answer, asked };
}

describe('PasswordCheck', () => {
  afterEach(() => vi.useRealTimers());

  it('asks once a pause, and takes each change for invalid until it has been judged', async () => {
    const { check, type, answer, asked } = setUp();
    await vi.advanceTimersByTimeAsync(1000);
    // 200 ms is shorter than the pause of 500 ms, so typing 'ab' cancels the timer for 'a'.
    await type('a', 200);
    await type('ab', 500);
    expect(asked).toEqual(['ab']);
    await answer('ab', true);
    expect(check.isValid()).toBe(true);
    await type('abc', 0);
    expect(check.isValid()).toBe(false);
  });

  it('never approves a password by the verdict on another one', async () => {
    const { check, type, answer } = setUp();
    await type('strong', 500);
    await type('weak', 500);
    await answer('weak', false);
    // Arrives when 'weak' is the current entry, so it is dropped and the verdict on 'weak' stays.
    await answer('strong', true);
    expect(check.isValid()).toBe(false);
    expect(check.errors()).toEqual([{ label: 'weak' }]);
  });

  it('judges at once for whoever presses Enter, and shows that the verdict is late', async () => {
    const { check, type, answer, asked } = setUp();
    await type('strong', 0);
    const isApproved = check.approves();
    // Passes both the 400 ms after which a verdict is late and the 500 ms pause, whose timer finds
    // 'strong' already being judged and doesn't ask again.
    await vi.advanceTimersByTimeAsync(1000);
    expect([asked, check.isLate()]).toEqual([['strong'], true]);
    await answer('strong', true);
    expect([await isApproved, check.isLate()]).toEqual([true, false]);
  });
});
