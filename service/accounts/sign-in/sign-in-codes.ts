import { randomInt } from 'node:crypto';

import { ShortLived } from '../../core/short-lived';

/** The one-time codes that were sent by e-mail. A new code replaces the older one. */
export class SignInCodes {
  private readonly codes = new ShortLived<string>(10);

  issue(email: string): string {
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    this.codes.set(keyOf(email), code);
    return code;
  }

  /** Checks a code. A correct one can be used only once. */
  redeem(email: string, code: string): boolean {
    const isGood = this.codes.get(keyOf(email)) === code.trim();
    if (isGood) {
      this.codes.delete(keyOf(email));
    }
    return isGood;
  }
}

const keyOf = (email: string) => email.trim().toLowerCase();
