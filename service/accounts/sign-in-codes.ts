import { randomInt } from 'node:crypto';

const LIFETIME_MS = 10 * 60_000;

/** The one-time codes that were sent by e-mail. A new code replaces the older one. */
export class SignInCodes {
  private readonly codes = new Map<string, { code: string; until: number }>();

  issue(email: string): string {
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    this.codes.set(keyOf(email), { code, until: Date.now() + LIFETIME_MS });
    return code;
  }

  /** Checks a code. A correct one can be used only once. */
  redeem(email: string, code: string): boolean {
    const issued = this.codes.get(keyOf(email));
    const isGood = issued !== undefined && issued.code === code.trim() && Date.now() < issued.until;
    if (isGood) {
      this.codes.delete(keyOf(email));
    }
    return isGood;
  }
}

const keyOf = (email: string) => email.trim().toLowerCase();
