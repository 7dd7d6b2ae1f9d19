import { binaryFromBase64Url } from './base64url';

/** What the client reads of a session token. Checking its signature is the service's business. */
export interface JwtPayload {
  /** Seconds since the epoch. */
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

  static isExpired(token: string | undefined): boolean {
    return this.isExpiredOrAboutToExpire(token, 0);
  }

  /** A token that can't be read counts as expired, one without a time never does. */
  static isExpiredOrAboutToExpire(token: string | undefined, seconds: number): boolean {
    const payload = this.parseJwt(token);
    return !payload || Date.now() > ((payload.exp ?? Infinity) - seconds) * 1000;
  }

  static getPersonId(token: string | undefined): string | undefined {
    return this.parseJwt(token)?.person_id;
  }
}
