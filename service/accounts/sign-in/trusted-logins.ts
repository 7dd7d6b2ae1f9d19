import { FastifyReply, FastifyRequest } from 'fastify';

import type { TrustedLogin } from '@common/protocol/auth-records';

import { ServiceContext } from '../../core/context';
import { trustedLogin } from '../auth-records';
import { sign, verify } from '../sessions/tokens';

const HEADER = 'X-Trusted-Logins';

/**
 * What one device remembers: the people who have proved their e-mail address on it, and the accounts that
 * somebody has removed from its list. Those return when they are signed in to after the given time.
 */
interface Device {
  readonly personIds: readonly string[];
  readonly hidden: Readonly<Record<string, string | null>>;
}

interface Account {
  readonly id: string;
  readonly email: string;
  readonly stytch_id: string;
  readonly last_signed_in_at: string;
}

async function deviceOf({ db }: ServiceContext, request: FastifyRequest): Promise<Device> {
  const header = request.headers[HEADER.toLowerCase()];
  const device = typeof header === 'string' ? await verify<Device>(db, 'trusted-logins', header) : undefined;
  return { personIds: device?.personIds ?? [], hidden: device?.hidden ?? {} };
}

async function remember({ db }: ServiceContext, reply: FastifyReply, device: Device): Promise<void> {
  reply.header(HEADER, await sign(db, 'trusted-logins', { ...device }));
}

/** Whether the person with this address has proved on the device that it is theirs. */
export async function isTrustedWith(
  context: ServiceContext,
  request: FastifyRequest,
  email: string,
): Promise<boolean> {
  const { personIds } = await deviceOf(context, request);
  const person = context.db.get<{ id: string }>('SELECT id FROM persons WHERE email = ?', email.trim());
  return person !== undefined && personIds.includes(person.id);
}

/** Accounts that a person on this device has signed in to, the latest first. */
function accountsOf({ db }: ServiceContext, { personIds, hidden }: Device): Account[] {
  return db
    .all<Account>(
      `SELECT users.id, email, stytch_id, last_signed_in_at
       FROM users JOIN persons ON persons.id = person_id JOIN orgs ON orgs.id = org_id
       WHERE person_id IN (SELECT value FROM json_each(?))
         AND home_user_id IS NULL AND removed_at IS NULL AND last_signed_in_at IS NOT NULL AND users.is_registered
       ORDER BY last_signed_in_at DESC`,
      JSON.stringify(personIds),
    )
    .filter(({ id, last_signed_in_at }) => {
      const until = hidden[id];
      return until === undefined || (until !== null && last_signed_in_at > until);
    });
}

/** Notes that the person has proved on this device that the e-mail address is theirs. */
export async function trustPerson(
  context: ServiceContext,
  request: FastifyRequest,
  reply: FastifyReply,
  personId: string | undefined,
): Promise<void> {
  const { personIds, hidden } = await deviceOf(context, request);
  const now = new Date().toISOString();
  const own = context.db.all<{ id: string }>('SELECT id FROM users WHERE person_id = ?', personId ?? null);
  const shownAgain = own.filter(({ id }) => hidden[id] === null).map(({ id }) => [id, now] as const);
  await remember(context, reply, {
    personIds: [...new Set([...personIds, ...(personId ? [personId] : [])])],
    hidden: { ...hidden, ...Object.fromEntries(shownAgain) },
  });
}

export async function listTrustedLogins(
  context: ServiceContext,
  request: FastifyRequest,
): Promise<TrustedLogin[]> {
  return accountsOf(context, await deviceOf(context, request)).map(({ id }) => trustedLogin(context, id));
}

export async function forgetTrustedLogin(
  context: ServiceContext,
  request: FastifyRequest,
  reply: FastifyReply,
  { email, authOrgId }: { email: string; authOrgId: string },
): Promise<TrustedLogin[]> {
  const device = await deviceOf(context, request);
  const forgotten = accountsOf(context, device).filter(
    (account) => account.email.toLowerCase() === email.toLowerCase() && account.stytch_id === authOrgId,
  );
  const changed = {
    ...device,
    hidden: { ...device.hidden, ...Object.fromEntries(forgotten.map(({ id }) => [id, null])) },
  };
  await remember(context, reply, changed);
  return accountsOf(context, changed).map(({ id }) => trustedLogin(context, id));
}
