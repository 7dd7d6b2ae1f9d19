import { FastifyRequest } from 'fastify';

import { Database } from '../core/database';
import { forbidden, unauthorized } from '../core/http-error';
import { keepAlive, liveSession } from './sessions';
import { readToken } from './tokens';

/** Who sends a request, and as which user of which org. */
export interface Caller {
  readonly sessionId: string;
  readonly personId: string;
  readonly userId: string;
  readonly orgId: string;
}

export async function callerOfToken(db: Database, token: string): Promise<Caller | undefined> {
  const sessionId = await readToken(db, 'session', token);
  const session = sessionId && liveSession(db, sessionId);
  if (!session) {
    return undefined;
  }
  keepAlive(db, session.id);
  return db.get<Caller>(
    'SELECT ? AS sessionId, id AS userId, org_id AS orgId, person_id AS personId FROM users WHERE id = ?',
    session.id,
    session.userId,
  );
}

export const bearerOf = (request: FastifyRequest) =>
  /^Bearer (.+)$/.exec(request.headers.authorization ?? '')?.[1];

/** 401 without a live session, 403 for an org that the session isn't in. */
export async function requireCaller(db: Database, request: FastifyRequest): Promise<Caller> {
  const token = bearerOf(request);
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
