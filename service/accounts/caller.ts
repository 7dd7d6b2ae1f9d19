import { FastifyRequest } from 'fastify';
import { SignJWT, jwtVerify } from 'jose';
import { randomBytes, randomUUID } from 'node:crypto';

import { Database } from '../core/database';
import { forbidden, unauthorized } from '../core/http-error';

/** Who sends a request, and as which user of which org. */
export interface Caller {
  readonly sessionId: string;
  readonly personId: string;
  readonly userId: string;
  readonly orgId: string;
}

const TOKEN_LIFETIME = '1h';

/** Made at the first start and kept with the data, so that tokens outlive a restart. */
function signingKey(db: Database): Uint8Array {
  db.run(
    `INSERT OR IGNORE INTO settings (key, value) VALUES ('signing-key', ?)`,
    randomBytes(32).toString('base64'),
  );
  const row = db.get<{ value: string }>(`SELECT value FROM settings WHERE key = 'signing-key'`);
  return Buffer.from(row?.value ?? '', 'base64');
}

/** A new text each time, also for one and the same session. */
export function signSessionToken(db: Database, sessionId: string, personId: string): Promise<string> {
  return new SignJWT({ person_id: personId, session_id: sessionId })
    .setProtectedHeader({ alg: 'HS256' })
    .setJti(randomUUID())
    .setIssuedAt()
    .setExpirationTime(TOKEN_LIFETIME)
    .sign(signingKey(db));
}

export async function callerOfToken(db: Database, token: string): Promise<Caller | undefined> {
  try {
    const { payload } = await jwtVerify<{ session_id: string }>(token, signingKey(db));
    return db.get<Caller>(
      `SELECT sessions.id AS sessionId, users.id AS userId, users.org_id AS orgId, users.person_id AS personId
       FROM sessions JOIN users ON users.id = sessions.user_id
       WHERE sessions.id = ? AND sessions.revoked_at IS NULL AND users.removed_at IS NULL`,
      payload.session_id,
    );
  } catch {
    return undefined;
  }
}

/** 401 without a live session, 403 for an org that the session isn't in. */
export async function requireCaller(db: Database, request: FastifyRequest): Promise<Caller> {
  const token = /^Bearer (.+)$/.exec(request.headers.authorization ?? '')?.[1];
  const caller = token && (await callerOfToken(db, token));
  if (!caller) {
    throw unauthorized();
  }
  const { orgId } = request.params as { orgId?: string };
  if (orgId && orgId !== caller.orgId) {
    throw forbidden();
  }
  return caller;
}
