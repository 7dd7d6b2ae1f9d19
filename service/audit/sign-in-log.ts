import { FastifyRequest } from 'fastify';
import { randomUUID } from 'node:crypto';

import type { AuditEventStatus } from '@common/protocol/audit-records';

import { nextTime } from '../chat/clock';
import { ServiceContext } from '../core/context';
import { fold } from '../core/database';
import { leadsInwards } from '../core/outside';
import { userById } from '../people/users';

/** The names under which admins read how somebody has signed in. */
const WAYS: Readonly<Record<string, string>> = {
  password: 'Password Login',
  google_oauth: 'Google Login',
  microsoft_oauth: 'Microsoft Login',
  sso: 'SSO Login',
  SmsOtp: 'Text Message Code',
  Totp: 'Authenticator App Code',
  Passkey: 'Security Key',
  reset: 'Password Reset',
  exchange: 'Organization Switch',
};

/** Browsers on machines with both kinds of addresses come with this before an IPv4 address. */
export const addressOf = ({ ip }: Pick<FastifyRequest, 'ip'>): string => ip.replace(/^::ffff:/, '');

/** Notes that somebody has signed in to their org, or has failed to. Strangers belong to no org. */
export function noteSignIn(
  context: ServiceContext,
  request: FastifyRequest,
  userId: string | undefined,
  way: string,
  status: AuditEventStatus = 'Success',
): void {
  const { db } = context;
  const user = userById(context, userId ?? '');
  const org = user && db.get<{ id: string }>('SELECT org_id AS id FROM users WHERE id = ?', user.id);
  if (!org) {
    return;
  }
  const name = user.fullName ?? user.email ?? '';
  const eventType = WAYS[way] ?? way;
  const address = addressOf(request);
  const location = leadsInwards(address) ? 'Local network' : 'Unknown';
  db.run(
    `INSERT INTO sign_in_events
       (id, org_id, user_id, name, event_type, status, happened_at, ip_address, location, words)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    randomUUID(),
    org.id,
    user.id,
    name,
    eventType,
    status,
    nextTime(),
    address,
    location,
    fold([name, user.email, status === 'Failure' ? 'failed' : '', eventType, address, location].join(' ')),
  );
}

/** Wraps a check, and notes whether it went well. */
export const noted =
  (
    context: ServiceContext,
    request: FastifyRequest,
    userId: string,
    way: string,
    check: () => Promise<boolean> | boolean,
  ) =>
  async (): Promise<boolean> => {
    const isRight = await check();
    noteSignIn(context, request, userId, way, isRight ? 'Success' : 'Failure');
    return isRight;
  };
