import { FastifyInstance, FastifyRequest } from 'fastify';

import { isOutsider } from '@common/people/is-outsider';
import type { AuthStateResponse } from '@common/protocol/auth-records';

import { ServiceContext } from '../../core/context';
import { isEmail, isName, isText, readFields, required, requiredField } from '../../core/fields';
import { HttpError, badRequest, forbidden, unauthorized } from '../../core/http-error';
import { Pace } from '../../core/pace';
import { Work } from '../../core/work';
import { recomputeDerivedGroups } from '../../groups/derived-groups';
import { profileChanges } from '../../people/profile-changes';
import { changeProfile, memberOf, userById, userUpdated } from '../../people/users';
import { accepts, authState } from '../auth-records';
import { Caller, requireCaller } from '../caller';
import { clientAddress, endLinks } from '../mailed-links';
import { requireStrong } from '../passwords/password-strength';
import { hashPassword, isPassword } from '../passwords/passwords';
import { openSession } from '../sessions/sessions';
import { verify } from '../sessions/tokens';
import { trustPerson } from '../sign-in/trusted-logins';
import { foundOrg } from './new-org';
import { hasJoinedMember, isMemberRegistered, mailRegistration } from './registrations';

/** How long after its beginning a registration can set a password. */
const PASSWORD_MINUTES = 5;

/** Founding an org, and what new members do before their first sign-in. */
export function registrationRoutes(app: FastifyInstance, context: ServiceContext): void {
  const { db } = context;
  const workOf = (request: FastifyRequest): Work => ({
    context,
    publish: (audience, event) => request.publish(audience, event),
  });

  const newOrgs = new Pace(20, 10 * 60_000);

  app.post('/adminapi/v1/orgs', (request, reply) => {
    const fields = readFields(request.body, { ownerEmail: isText, loginRedirectUrl: isText });
    const email = required(fields.ownerEmail, 'ownerEmail').trim();
    if (!isEmail(email)) {
      throw badRequest('The e-mail address is invalid.');
    }
    const address = clientAddress(context, required(fields.loginRedirectUrl, 'loginRedirectUrl'));
    const known = orgToSetUp(context, email);
    if (!known && !newOrgs.allows(request.ip)) {
      throw new HttpError(429, 'Please wait a few minutes.');
    }
    db.transaction(() => {
      const ownerId = known ?? foundOrg(workOf(request), email);
      mailRegistration(context, ownerId, address);
    });
    return reply.code(204).send();
  });

  app.post('/adminapi/v1/stytch/discovery/intermediate_sessions/exchange', async ({ body }) => {
    const fields = readFields(body, { intermediate_session_token: isText, organization_id: isText });
    const token = required(fields.intermediate_session_token, 'intermediate_session_token');
    const person = await verify<{ person_id: string }>(db, 'intermediate', token);
    if (!person) {
      throw unauthorized('This took too long. Please log in again.');
    }
    const member = db.get<{ id: string }>(
      `SELECT users.id FROM users JOIN orgs ON orgs.id = org_id
       WHERE person_id = ? AND stytch_id = ? AND home_user_id IS NULL AND removed_at IS NULL`,
      person.person_id,
      required(fields.organization_id, 'organization_id'),
    );
    if (!member) {
      throw forbidden('You do not belong to this organization.');
    }
    return openRegistration(context, member.id, 'email_otp');
  });

  app.post<{ Params: { orgId: string } }>(
    '/adminapi/v1/orgs/:orgId/registration/complete',
    async (request, reply) => {
      const caller = await requireCaller(db, request);
      const name = requiredField(request.body, 'orgName', isName).trim();
      if (hasJoinedMember(context, caller.orgId)) {
        throw forbidden('This organization has been set up already.');
      }
      db.run(
        `UPDATE orgs SET is_registered = 1, version = version + 1, record = json_set(record, '$.name', ?) WHERE id = ?`,
        name,
        caller.orgId,
      );
      return reply.code(204).send();
    },
  );

  app.post<{ Params: { orgId: string; userId: string } }>(
    '/adminapi/v1/orgs/:orgId/users/:userId/registration/complete',
    async (request, reply) => {
      const caller = await requireCaller(db, request);
      const fields = readFields(request.body, { password: isText, inviteRedirectUrl: isText });
      if (request.params.userId !== caller.userId) {
        throw forbidden();
      }
      const needsPassword = accepts(context, caller.userId, 'password');
      if (isMemberRegistered(context, caller.userId)) {
        // Whoever repeats the request has lost the answer. With another password they would wait to get in with that.
        if (needsPassword && !(await isPassword(fields.password ?? '', passwordHashOf(context, caller)))) {
          throw forbidden('This registration has been completed already.');
        }
        await trustPerson(context, request, reply, caller.personId);
        return reply.code(204).send();
      }
      if (needsPassword && isLate(context, caller)) {
        const address = clientAddress(context, required(fields.inviteRedirectUrl, 'inviteRedirectUrl'));
        // What the person has entered is there again when they follow the new link.
        db.transaction(() => saveProfile(context, caller, request.body));
        mailRegistration(context, caller.userId, address);
        return reply.code(400).type('text/plain').send('SET_PASSWORD_FAILED');
      }
      let passwordHash: string | null = null;
      if (needsPassword) {
        const password = required(fields.password, 'password');
        await requireStrong(password);
        passwordHash = await hashPassword(password);
      }
      db.transaction(() => {
        saveProfile(context, caller, request.body);
        completeMember(workOf(request), caller, passwordHash);
      });
      await trustPerson(context, request, reply, caller.personId);
      return reply.code(204).send();
    },
  );
}

/** Opens a session that can do nothing but finish the registration. */
export function openRegistration(
  context: ServiceContext,
  memberId: string,
  primaryFactor: 'magic_link' | 'email_otp',
): Promise<AuthStateResponse> {
  if (!userById(context, memberId)?.isActive) {
    throw forbidden('This invitation has been withdrawn.');
  }
  if (isMemberRegistered(context, memberId)) {
    throw badRequest('You have registered already. Please log in.');
  }
  return authState(context, openSession(context.db, { memberId, primaryFactor }));
}

/** The owner's account in an org that they have founded before and not set up yet. */
function orgToSetUp({ db }: ServiceContext, email: string): string | undefined {
  return db.get<{ id: string }>(
    `SELECT users.id FROM users JOIN persons ON persons.id = person_id JOIN orgs ON orgs.id = org_id
     WHERE email = ? AND NOT orgs.is_registered AND removed_at IS NULL`,
    email,
  )?.id;
}

const passwordHashOf = ({ db }: ServiceContext, { userId }: Caller) =>
  db.get<{ hash: string | null }>('SELECT password_hash AS hash FROM users WHERE id = ?', userId)?.hash ??
  null;

function isLate({ db }: ServiceContext, { sessionId }: Caller): boolean {
  const session = db.get<{ at: string }>('SELECT created_at AS at FROM sessions WHERE id = ?', sessionId);
  return Date.parse(session?.at ?? '') + PASSWORD_MINUTES * 60_000 < Date.now();
}

function saveProfile(context: ServiceContext, caller: Caller, body: unknown): void {
  const user = memberOf(context, caller.orgId, caller.userId);
  const changes = profileChanges({ context, caller, body }, user);
  if (!(changes.firstName ?? user.firstName) || !(changes.lastName ?? user.lastName)) {
    throw badRequest('First and last name are missing.');
  }
  changeProfile(context, caller.userId, changes);
}

function completeMember(work: Work, { userId, orgId, personId }: Caller, passwordHash: string | null): void {
  const { context, publish } = work;
  context.db.run('UPDATE users SET is_registered = 1, password_hash = ? WHERE id = ?', passwordHash, userId);
  // Until now the org has learned nothing from the person's other orgs.
  const person = context.db.get<{ timezone: string | null }>(
    `SELECT settings ->> 'timezone' AS timezone FROM persons WHERE id = ?`,
    personId,
  );
  changeProfile(context, userId, {
    status: 'active',
    ...(person?.timezone && { timezone: person.timezone }),
  });
  endLinks(context.db, { purpose: 'registration', subject: userId });
  const user = memberOf(context, orgId, userId);
  if (!isOutsider(user)) {
    context.peopleExtensions.forEach((extension) => extension.usersAdded?.(work, orgId, [userId]));
  }
  recomputeDerivedGroups(work, orgId, [userId]);
  publish({ orgId }, userUpdated(user));
  // Tells people who are in another of their orgs, so that this one appears in their list.
  publish({ personIds: [personId], exceptOrgId: orgId }, { type: 'UserAdded', email: user.email, orgId });
}
