import { binaryFromBase64Url } from './base64url';

/** What the client reads of a session token. Checking its signature is the service's business. */
export interface JwtPayload {
  /** When it was made and when it ends, in seconds since the epoch by the service's clock. */
  readonly iat?: number;
  readonly exp?: number;
  readonly person_id?: string;
}

/** Reads sign-in tokens. */
export class JwtUtils {
  static parseJwt(token: string | undefined): JwtPayload | undefined {
    try {
      return JSON.parse(binaryFromBase64Url(token?.split('.')[1] ?? '')) as JwtPayload;
    } catch {
      return undefined;
    }
  }

  static isExpired(token: string | undefined, now = Date.now()): boolean {
    return this.isExpiredOrAboutToExpire(token, 0, now);
  }

  /**
   * Whether the token has expired or will within some seconds. One that can't be read counts as expired, one
   * without an end never does.
   */
  static isExpiredOrAboutToExpire(token: string | undefined, seconds: number, now = Date.now()): boolean {
    const payload = this.parseJwt(token);
    return !payload || now > ((payload.exp ?? Infinity) - seconds) * 1000;
  }

  /**
   * How far this computer's clock is ahead of the service's, in milliseconds, judged by a token that was just
   * issued.
   */
  static clockLead(newToken: string | undefined): number {
    const issuedAt = this.parseJwt(newToken)?.iat;
    return issuedAt ? Date.now() - issuedAt * 1000 : 0;
  }

  static getPersonId(token: string | undefined): string | undefined {
    return this.parseJwt(token)?.person_id;
  }
}
