import { JWTPayload, SignJWT, jwtVerify } from 'jose';
import { randomBytes, randomUUID } from 'node:crypto';

import { Database } from '../../core/database';

/** What a token is for. A token of one kind is never accepted as another. */
export type TokenKind = 'session' | 'refresh' | 'trusted-logins' | 'intermediate' | 'call' | 'visitor';

const SESSION_LIFETIME = '1h';
/**
 * The lifetime of a registration's token, as long as that of the link to it. Nothing renews it, and people may leave
 * the page open over lunch.
 */
const REGISTRATION_LIFETIME = '7d';

/** Created at the first start and stored with the data, so that tokens stay valid after a restart. */
function signingKey(db: Database): Uint8Array {
  const row =
    db.get<{ value: string }>(`SELECT value FROM settings WHERE key = 'signing-key'`) ??
    db.get<{ value: string }>(
      `INSERT INTO settings (key, value) VALUES ('signing-key', ?) RETURNING value`,
      randomBytes(32).toString('base64'),
    );
  return Buffer.from(row?.value ?? '', 'base64');
}

/** Signs a token. Its text is different each time, even for the same content. */
export function sign(db: Database, kind: TokenKind, payload: JWTPayload, lifetime?: string): Promise<string> {
  const token = new SignJWT(payload)
    .setProtectedHeader({ alg: 'HS256' })
    .setAudience(kind)
    .setJti(randomUUID())
    .setIssuedAt();
  return (lifetime ? token.setExpirationTime(lifetime) : token).sign(signingKey(db));
}

/** The content of a token; nothing if it isn't ours, is of another kind or has expired. */
export async function verify<T>(
  db: Database,
  kind: TokenKind,
  token: string,
  { evenIfExpired = false } = {},
): Promise<(T & JWTPayload) | undefined> {
  try {
    const clock = evenIfExpired ? { currentDate: new Date(0) } : {};
    return (await jwtVerify<T>(token, signingKey(db), { audience: kind, ...clock })).payload;
  } catch {
    return undefined;
  }
}

export function signSessionToken(
  db: Database,
  sessionId: string,
  personId: string,
  isOfRegistration = false,
): Promise<string> {
  const lifetime = isOfRegistration ? REGISTRATION_LIFETIME : SESSION_LIFETIME;
  return sign(db, 'session', { person_id: personId, session_id: sessionId }, lifetime);
}

/**
 * Valid until the session is revoked, even after newer ones were issued, because each tab refreshes by
 * itself.
 */
export function signRefreshToken(db: Database, sessionId: string): Promise<string> {
  return sign(db, 'refresh', { session_id: sessionId });
}

/** The session that the token belongs to, even if that has ended. */
export async function readToken(
  db: Database,
  kind: 'session' | 'refresh',
  token: string,
  options?: { evenIfExpired: boolean },
): Promise<string | undefined> {
  return (await verify<{ session_id: string }>(db, kind, token, options))?.session_id;
}
