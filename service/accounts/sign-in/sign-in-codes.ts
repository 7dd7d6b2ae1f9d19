import { randomInt } from 'node:crypto';

import { latinDigits } from '@common/text/latin-digits';

import { ShortLived } from '../../core/short-lived';

/** The one-time codes that were sent by e-mail. */
export class SignInCodes {
  private readonly codes = new ShortLived<string>(10);

  /** Gives the same code as long as it is good, so that nobody can end it by asking for another. */
  issue(email: string): string {
    const code = this.codes.get(keyOf(email)) ?? String(randomInt(1_000_000)).padStart(6, '0');
    this.codes.set(keyOf(email), code);
    return code;
  }

  /** Whether somebody has a good code from an earlier mail. */
  isOut(email: string): boolean {
    return this.codes.get(keyOf(email)) !== undefined;
  }

  /** Checks a code, however its digits are grouped. A correct one can be used only once. */
  redeem(email: string, code: string): boolean {
    const isGood = this.codes.get(keyOf(email)) === latinDigits(code).replace(/\s/g, '');
    if (isGood) {
      this.codes.delete(keyOf(email));
    }
    return isGood;
  }
}

const keyOf = (email: string) => email.trim().toLowerCase();
