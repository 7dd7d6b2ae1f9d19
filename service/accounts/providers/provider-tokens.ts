import { randomBytes } from 'node:crypto';

import { ServiceContext } from '../../core/context';
import { badRequest } from '../../core/http-error';
import { ShortLived } from '../../core/short-lived';
import { userById } from '../../people/users';
import { accepts } from '../auth-records';
import { Session, openSession } from '../sessions/sessions';

/** A sign-in with another provider, by the name that the org's policy has for it. */
export type ProviderMethod = 'google_oauth' | 'microsoft_oauth' | 'sso';

interface ProvedAccount {
  readonly memberId: string;
  readonly method: ProviderMethod;
  /** The org's own provider, if it was one. */
  readonly providerId?: string;
  /** Why nobody is let in. The client shows it when it redeems the token. */
  readonly refusal?: string;
}

/** The tokens with which browsers come back from a provider. Each works once, for a few minutes. */
export class ProviderTokens {
  private readonly accounts = new ShortLived<ProvedAccount>(5);

  constructor(private readonly context: ServiceContext) {}

  issue(account: ProvedAccount): string {
    const token = randomBytes(32).toString('base64url');
    this.accounts.set(token, account);
    return token;
  }

  /** Opens a session for the account. It has to be the one that the person wanted to sign in with. */
  redeem(token: string, isSso: boolean, requestedEmail?: string): Session {
    const account = this.accounts.get(token);
    if (!account || (account.method === 'sso') !== isSso) {
      throw badRequest('This login is no longer valid. Please log in again.');
    }
    this.accounts.delete(token);
    if (account.refusal) {
      throw badRequest(account.refusal);
    }
    const email = userById(this.context, account.memberId)?.email ?? '';
    if (requestedEmail && requestedEmail.toLowerCase() !== email.toLowerCase()) {
      throw badRequest(`You have logged in as ${email}, but this login was for ${requestedEmail}.`);
    }
    if (!accepts(this.context, account.memberId, account.method)) {
      throw badRequest("Your organization doesn't allow this way to log in any more.");
    }
    const { memberId, method: primaryFactor, providerId } = account;
    return openSession(this.context.db, { memberId, primaryFactor, providerId });
  }
}
