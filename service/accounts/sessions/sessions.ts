import { randomUUID } from 'node:crypto';

import { inBackground } from '../../core/background';
import { Database } from '../../core/database';

/** Who signed in (the member), who acts, and how the person proved who they are. */
export interface Session {
  readonly id: string;
  readonly memberId: string;
  readonly userId: string;
  readonly primaryFactor: string;
  /** The org's own provider, if the person came by one. */
  readonly providerId?: string | null;
}

interface NewSession extends Omit<Session, 'id' | 'userId'> {
  readonly userId?: string;
  /** The session in another org from which the person comes. */
  readonly formerId?: string;
}

export function openSession(
  db: Database,
  { memberId, userId = memberId, primaryFactor, providerId = null, formerId }: NewSession,
): Session {
  const id = randomUUID();
  const now = new Date().toISOString();
  db.transaction(() => {
    db.run(
      `INSERT INTO sessions (id, member_id, user_id, primary_factor, provider_id, created_at, active_at, login_id)
       VALUES (?1, ?2, ?3, ?4, ?5, ?6, ?6, coalesce((SELECT login_id FROM sessions WHERE id = ?7), ?1))`,
      id,
      memberId,
      userId,
      primaryFactor,
      providerId,
      now,
      formerId ?? null,
    );
    db.run('UPDATE users SET last_signed_in_at = ? WHERE id IN (?, ?)', now, memberId, userId);
  });
  return { id, memberId, userId, primaryFactor, providerId };
}

/**
 * Opens the same session once more, with a login of its own: for somebody who goes on in another program, so that
 * logging out of one doesn't end the other.
 */
export function openAgain(db: Database, session: Session): Session {
  const id = randomUUID();
  db.run(
    `INSERT INTO sessions (id, login_id, active_at, member_id, user_id, primary_factor, provider_id, created_at)
     SELECT ?1, ?1, ?2, member_id, user_id, primary_factor, provider_id, created_at FROM sessions WHERE id = ?3`,
    id,
    new Date().toISOString(),
    session.id,
  );
  return { ...session, id };
}

/** Forgets who has come by a provider. After a change of it, that no longer shows that it works. */
export function forgetProvider(db: Database, providerId: string): void {
  db.run('UPDATE sessions SET provider_id = NULL WHERE provider_id = ?', providerId);
}

/** The session with this id; nothing once it is revoked or its member or user is gone. */
export function liveSession(db: Database, id: string): Session | undefined {
  return db.get<Session>(
    `SELECT sessions.id, member_id AS memberId, user_id AS userId, primary_factor AS primaryFactor,
       provider_id AS providerId
     FROM sessions JOIN users AS member ON member.id = member_id JOIN users ON users.id = user_id
     WHERE sessions.id = ? AND revoked_at IS NULL AND member.removed_at IS NULL AND users.removed_at IS NULL`,
    id,
  );
}

/** Whether the person has given only the first of two factors. */
export const isHalfFinished = (db: Database, id: string): boolean =>
  db.get('SELECT id FROM sessions WHERE id = ? AND is_half_finished', id) !== undefined;

/** How old the note of the last use may get before a new one is written. */
const NOTED_EVERY_MS = 60_000;

/** When sessions were last used whose note couldn't be written. */
const unwritten = new Map<string, number>();

/** Notes that the session is in use. Where that can't be written, on a full disk say, people can still read. */
export function keepAlive(db: Database, id: string): void {
  const now = Date.now();
  unwritten.set(id, now);
  void inBackground(() => {
    db.run(
      'UPDATE sessions SET active_at = ? WHERE id = ? AND active_at < ?',
      new Date(now).toISOString(),
      id,
      new Date(now - NOTED_EVERY_MS).toISOString(),
    );
    unwritten.delete(id);
  });
}

/** Whether nobody has used the session for longer than its org allows. */
export function hasRunOut(db: Database, id: string): boolean {
  const row = db.get<{ active_at: string; minutes: number }>(
    `SELECT active_at, security_policy ->> 'inactivityRevokeMinutes' AS minutes
     FROM sessions JOIN users ON users.id = member_id JOIN orgs ON orgs.id = org_id WHERE sessions.id = ?`,
    id,
  );
  const activeAt = unwritten.get(id) ?? Date.parse(row?.active_at ?? '');
  return !row || (row.minutes > 0 && activeAt + row.minutes * 60_000 + NOTED_EVERY_MS < Date.now());
}

/**
 * Ends a session and all others of the same login, in whatever org: nobody else could end those that the person
 * has left. Returns their ids.
 */
export function revokeLogin(db: Database, sessionId: string): string[] {
  return db
    .all<{ id: string }>(
      `UPDATE sessions SET revoked_at = ?
       WHERE revoked_at IS NULL AND login_id = (SELECT login_id FROM sessions WHERE id = ?) RETURNING id`,
      new Date().toISOString(),
      sessionId,
    )
    .map(({ id }) => id);
}

/** Ends all sessions of a person, in each of their orgs. Returns their ids. */
export function revokeSessionsOf(db: Database, personId: string): string[] {
  return db
    .all<{ id: string }>(
      `UPDATE sessions SET revoked_at = ?
       WHERE revoked_at IS NULL AND member_id IN (SELECT id FROM users WHERE person_id = ?) RETURNING id`,
      new Date().toISOString(),
      personId,
    )
    .map(({ id }) => id);
}
