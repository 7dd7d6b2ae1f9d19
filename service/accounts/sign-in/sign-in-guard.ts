import { FastifyRequest } from 'fastify';

import { Lanes } from '@common/async/lanes';

import { ServiceContext } from '../../core/context';
import { HttpError } from '../../core/http-error';
import { ShortLived } from '../../core/short-lived';
import { isTrustedWith } from './trusted-logins';

const MAX_FAILURES = 5;
const LOCKED_MINUTES = 15;

const locked = () =>
  new HttpError(429, 'Too many failed attempts.', {
    status_code: 429,
    error_message: 'Too many failed attempts. Try again later.',
  });

/** An account that somebody tries to get into. */
interface Tried {
  readonly email: string;
  /** For what somebody has in each of their orgs: success in one must not allow more attempts in another. */
  readonly account?: string;
  readonly refusal: string;
}

/**
 * Counts the failed attempts on an account and closes it for a while after the fifth. Devices on which the owner has
 * proved their address are counted apart from all others, or any stranger could lock the owner out.
 */
export class SignInGuard {
  private readonly failures = new ShortLived<number>(LOCKED_MINUTES);
  /** Checking a password takes a while. Owners on their own devices don't wait for all those whom strangers try. */
  private readonly checks = { ofOwners: new Lanes(2), ofStrangers: new Lanes(1) };

  constructor(
    private readonly context: ServiceContext,
    private readonly onLocked: (email: string, minutes: number, isTrusted: boolean) => void,
  ) {}

  /** Opens a locked account, for instance with the link that was mailed to its owner. */
  unlock(email: string): void {
    [true, false].forEach((isTrusted) => this.failures.delete(keyOf(email, isTrusted)));
  }

  /** Runs the check, and answers 400 if it fails. While the account is locked it answers 429 instead. */
  async attempt(
    request: FastifyRequest,
    { email, account = email, refusal }: Tried,
    check: () => Promise<boolean> | boolean,
  ): Promise<void> {
    const isTrusted = await isTrustedWith(this.context, request, email);
    const key = keyOf(account, isTrusted);
    // Counted before the check, so that attempts sent together don't slip through.
    const count = (this.failures.get(key) ?? 0) + 1;
    if (count > MAX_FAILURES) {
      throw locked();
    }
    this.failures.set(key, count);
    if (await this.checks[isTrusted ? 'ofOwners' : 'ofStrangers'].run(async () => check())) {
      this.failures.delete(key);
      return;
    }
    if (count === MAX_FAILURES) {
      this.onLocked(email, LOCKED_MINUTES, isTrusted);
      throw locked();
    }
    throw new HttpError(400, refusal);
  }
}

const keyOf = (account: string, isTrusted: boolean) => `${isTrusted} ${account.trim().toLowerCase()}`;
