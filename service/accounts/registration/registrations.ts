import { FastifyRequest } from 'fastify';

import { ServiceContext } from '../../core/context';
import { Database } from '../../core/database';
import { createLink } from '../mailed-links';
import { Session } from '../sessions/sessions';

/** How a session begins that only finishes a registration: by a mail, which lets nobody into the app. */
const MAILBOX_FACTORS = ['magic_link', 'email_otp'];

export const isOfRegistration = ({ primaryFactor }: Session) => MAILBOX_FACTORS.includes(primaryFactor);

const isOpen = (db: Database, table: 'orgs' | 'users', id: string) =>
  db.get(`SELECT id FROM ${table} WHERE id = ? AND NOT is_registered`, id) !== undefined;

export const isOrgRegistered = ({ db }: ServiceContext, orgId: string) => !isOpen(db, 'orgs', orgId);
export const isMemberRegistered = ({ db }: ServiceContext, userId: string) => !isOpen(db, 'users', userId);

const IN_ORG = '/adminapi/v1/orgs/:orgId';
const OF_MEMBER = [
  `GET ${IN_ORG}/users/:userId`,
  `POST ${IN_ORG}/users/:userId/photo`,
  `DELETE ${IN_ORG}/users/:userId/photo`,
];
const COMPLETION = `POST ${IN_ORG}/users/:userId/registration/complete`;
const OF_ORG = [`POST ${IN_ORG}/logo`, `DELETE ${IN_ORG}/logo`, `POST ${IN_ORG}/registration/complete`];

/** Whether somebody is in the org. Until then its founder may set it up again: an answer may have been lost. */
export const hasJoinedMember = ({ db }: Pick<ServiceContext, 'db'>, orgId: string) =>
  db.get('SELECT id FROM users WHERE org_id = ? AND person_id NOT NULL AND is_registered', orgId) !==
  undefined;

/** Whether a request belongs to what the person still has to finish, or repeats the last one of it. */
export function mayRegister(db: Database, { memberId }: Session, request: FastifyRequest): boolean {
  const { orgId = '', userId } = request.params as { orgId?: string; userId?: string };
  const route = `${request.method} ${request.routeOptions.url}`;
  return (
    (userId === memberId &&
      (route === COMPLETION || (OF_MEMBER.includes(route) && isOpen(db, 'users', memberId)))) ||
    (OF_ORG.includes(route) && !hasJoinedMember({ db }, orgId))
  );
}

/** Mails a link to the registration. `address` is the page of the client that takes it. */
export function mailRegistration(context: ServiceContext, memberId: string, address: string): void {
  const member = context.db.get<{ email: string; org: string; isFounder: number }>(
    `SELECT email, orgs.record ->> 'name' AS org, NOT orgs.is_registered AS isFounder
     FROM users JOIN persons ON persons.id = person_id JOIN orgs ON orgs.id = org_id WHERE users.id = ?`,
    memberId,
  );
  if (member) {
    context.outbox.sendAgain(`registration ${memberId}`, () => ({
      to: member.email,
      subject: member.isFounder ? 'Set up your organization on Halvio' : `Join ${member.org} on Halvio`,
      text: 'Welcome to Halvio! Begin here. The link works once, for a week.',
      link: createLink(context, { purpose: 'registration', subject: memberId }, address),
    }));
  }
}

/** Mails the invited people of the demo. Mails are lost with each restart, so they get new ones then. */
export function mailInvited(context: ServiceContext): void {
  const invited = context.db.all<{ id: string }>(
    `SELECT id FROM users WHERE NOT is_registered AND removed_at IS NULL AND record ->> 'status' = 'invited'`,
  );
  invited.forEach(({ id }) => mailRegistration(context, id, `${context.url}/registration-authenticate`));
}
