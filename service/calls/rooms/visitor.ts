import { randomUUID } from 'node:crypto';

import type { VisitorOutcome } from '@common/protocol/call-room-records';

import { sign, verify } from '../../accounts/sessions/tokens';
import { Database } from '../../core/database';

/** How long a knock waits for an answer, and a registration for its knock. */
const WAITING_MS = 5 * 60_000;
/** How long an answer can be read. */
const KEPT_MS = 24 * 3600_000;

/** Somebody without an account, who knocks at one room. */
export interface Visitor {
  readonly id: string;
  readonly roomId: string;
  readonly name: string;
  readonly requestId: string | null;
  readonly outcome: VisitorOutcome | null;
  readonly expiresAt: string;
  readonly callId: string | null;
}

export const findVisitors = (db: Database, where: string, ...values: string[]): Visitor[] =>
  db.all<Visitor>(
    `SELECT id, room_id AS roomId, name, request_id AS requestId, outcome, expires_at AS expiresAt,
       call_id AS callId
     FROM call_visitors WHERE ${where} ORDER BY expires_at`,
    ...values,
  );

export const visitorById = (db: Database, id: string): Visitor | undefined =>
  findVisitors(db, 'id = ?', id)[0];

export const waitingAt = (db: Database, roomId: string): Visitor[] =>
  findVisitors(db, `room_id = ? AND outcome = 'Pending'`, roomId);

/** Whether a knock has ended before anybody let the visitor in, by whomever. */
export const wasRefused = (visitor: Visitor | undefined): boolean =>
  visitor !== undefined && visitor.outcome !== 'Pending' && visitor.callId === null;

/** Whether a visitor may be in a call. */
export function isAdmitted(db: Database, visitorId: string, callId: string): boolean {
  const visitor = visitorById(db, visitorId);
  return visitor?.outcome === 'Admitted' && visitor.callId === callId;
}

/** How many visitors are in a call. */
export const visitorsIn = (db: Database, callId: string): number =>
  db.all('SELECT DISTINCT user_id FROM call_lines WHERE call_id = ? AND sign_in_id IS NULL', callId).length;

const later = () => new Date(Date.now() + WAITING_MS).toISOString();

export function register(db: Database, roomId: string, name: string): string {
  const id = randomUUID();
  db.run(
    'INSERT INTO call_visitors (id, room_id, name, expires_at) VALUES (?, ?, ?, ?)',
    id,
    roomId,
    name,
    later(),
  );
  return id;
}

export function knock(db: Database, visitor: Visitor): Visitor {
  const waiting = { ...visitor, requestId: randomUUID(), outcome: 'Pending', expiresAt: later() } as const;
  db.run(
    'UPDATE call_visitors SET request_id = ?, outcome = ?, expires_at = ? WHERE id = ?',
    waiting.requestId,
    waiting.outcome,
    waiting.expiresAt,
    visitor.id,
  );
  return waiting;
}

/** Forgets registrations that never knocked, and knocks that were answered long ago. */
export function forgetVisitors(db: Database): void {
  db.run(
    `DELETE FROM call_visitors
     WHERE expires_at < ? AND outcome IS NULL
        OR expires_at < ? AND NOT EXISTS (SELECT 1 FROM calls WHERE calls.id = call_id AND ended_at IS NULL)`,
    new Date().toISOString(),
    new Date(Date.now() - KEPT_MS).toISOString(),
  );
}

/** Good for one visitor's requests at their room, and for the socket that tells them the answer. */
export const signVisitorToken = (db: Database, visitorId: string): Promise<string> =>
  sign(db, 'visitor', { visitorId }, '1d');

export async function visitorOfToken(db: Database, token: string): Promise<Visitor | undefined> {
  const content = await verify<{ visitorId: string }>(db, 'visitor', token);
  return content && visitorById(db, content.visitorId);
}
