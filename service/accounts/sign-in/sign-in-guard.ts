import { HttpError } from '../../core/http-error';

const MAX_FAILURES = 5;
const LOCKED_MINUTES = 15;

const locked = () =>
  new HttpError(429, 'Too many failed attempts.', {
    status_code: 429,
    error_message: 'Too many failed attempts. Try again later.',
  });

/** Counts the failed attempts on an account and closes it for a while after the fifth. */
export class SignInGuard {
  private readonly failures = new Map<string, { count: number; until: number }>();

  constructor(private readonly onLocked: (email: string, minutes: number) => void) {}

  /** Opens a locked account, for instance with the link that was mailed to its owner. */
  unlock(email: string): void {
    this.failures.delete(keyOf(email));
  }

  /**
   * Runs the check, and answers 400 if it fails. While the account is locked it answers 429 instead. `account` is
   * for what somebody has in each of their orgs: success in one must not allow more attempts in another.
   */
  async attempt(
    email: string,
    refusal: string,
    check: () => Promise<boolean> | boolean,
    account = email,
  ): Promise<void> {
    const key = keyOf(account);
    const now = Date.now();
    this.failures.forEach(({ until }, other) => until <= now && this.failures.delete(other));
    // Counted before the check, so that attempts sent together don't slip through.
    const count = (this.failures.get(key)?.count ?? 0) + 1;
    if (count > MAX_FAILURES) {
      throw locked();
    }
    this.failures.set(key, { count, until: now + LOCKED_MINUTES * 60_000 });
    if (await check()) {
      this.failures.delete(key);
      return;
    }
    if (count === MAX_FAILURES) {
      this.onLocked(email, LOCKED_MINUTES);
      throw locked();
    }
    throw new HttpError(400, refusal);
  }
}

const keyOf = (email: string) => email.trim().toLowerCase();
