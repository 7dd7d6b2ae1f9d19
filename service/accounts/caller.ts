import { FastifyRequest } from 'fastify';

import { Database } from '../core/database';
import { forbidden, unauthorized } from '../core/http-error';
import { isOfRegistration, mayRegister } from './registration/registrations';
import { Session, hasRunOut, isHalfFinished, keepAlive, liveSession } from './sessions/sessions';
import { readToken } from './sessions/tokens';

/** Who sends a request, and as which user of which org. */
export interface Caller {
  readonly sessionId: string;
  readonly personId: string;
  readonly userId: string;
  readonly orgId: string;
  /** Set for whoever visits the org through a connection: their user at home. */
  readonly homeUserId?: string | null;
}

/** Only requests keep a session alive, and not those that a page sends by itself while nobody uses it. */
async function sessionOfToken(
  db: Database,
  token: string | undefined,
  request?: FastifyRequest,
): Promise<Session | undefined> {
  const sessionId = token && (await readToken(db, 'session', token));
  const session = sessionId ? liveSession(db, sessionId) : undefined;
  // The session of a registration doesn't run out, since people may take their time with that.
  if (!session || (!isOfRegistration(session) && hasRunOut(db, session.id))) {
    return undefined;
  }
  if (request && !request.headers['x-unattended']) {
    keepAlive(db, session.id);
  }
  return session;
}

const callerOf = (db: Database, { id, userId }: Session) =>
  db.get<Caller>(
    `SELECT ? AS sessionId, id AS userId, org_id AS orgId, person_id AS personId, home_user_id AS homeUserId
     FROM users WHERE id = ?`,
    id,
    userId,
  );

/** The caller behind a token. Nobody as long as the person has to give a second factor or to finish a registration. */
export async function callerOfToken(
  db: Database,
  token: string,
  request?: FastifyRequest,
): Promise<Caller | undefined> {
  const session = await sessionOfToken(db, token, request);
  return session && !isHalfFinished(db, session.id) && !isOfRegistration(session)
    ? callerOf(db, session)
    : undefined;
}

export const bearerOf = (request: FastifyRequest) =>
  /^Bearer (.+)$/.exec(request.headers.authorization ?? '')?.[1];

/**
 * The session of a request, even if its second factor is missing. This is only for what such a session may do:
 * everything else asks for a caller.
 */
export async function requireSession(db: Database, request: FastifyRequest): Promise<Session> {
  const session = await sessionOfToken(db, bearerOf(request), request);
  if (!session) {
    throw unauthorized();
  }
  if (isOfRegistration(session)) {
    throw forbidden('Please finish your registration and log in.');
  }
  return session;
}

/** 401 without a live session, 403 for an org that the session isn't in or without its second factor. */
export async function requireCaller(db: Database, request: FastifyRequest): Promise<Caller> {
  const token = bearerOf(request);
  const caller =
    token && ((await callerOfToken(db, token, request)) ?? (await registeringCaller(db, token, request)));
  if (!caller) {
    await requireSession(db, request);
    throw forbidden('A second factor is missing.');
  }
  const { orgId } = request.params as { orgId?: string };
  if (orgId && orgId !== caller.orgId && !isOwnPolicy(db, caller, orgId, request)) {
    throw forbidden();
  }
  return caller;
}

/**
 * Whoever visits another org goes on signing in by the rules of their own, so they may read these from there, and
 * nothing else.
 */
const isOwnPolicy = (
  db: Database,
  { sessionId }: Caller,
  orgId: string,
  { method, routeOptions }: FastifyRequest,
): boolean =>
  method === 'GET' &&
  routeOptions.url === '/adminapi/v1/orgs/:orgId/securityPolicy' &&
  db.get(
    'SELECT users.id FROM sessions JOIN users ON users.id = member_id WHERE sessions.id = ? AND org_id = ?',
    sessionId,
    orgId,
  ) !== undefined;

/** Somebody who registers, if the request belongs to that. */
async function registeringCaller(db: Database, token: string, request: FastifyRequest) {
  const session = await sessionOfToken(db, token, request);
  return session && isOfRegistration(session) && mayRegister(db, session, request)
    ? callerOf(db, session)
    : undefined;
}
