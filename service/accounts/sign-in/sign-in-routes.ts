import { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';

import type { AuditEventStatus } from '@common/protocol/audit-records';
import type { AuthStateResponse, AuthStatusResponse, DiscoveryResponse } from '@common/protocol/auth-records';

import { noteSignIn } from '../../audit/sign-in-log';
import { ServiceContext } from '../../core/context';
import { isEmail, isText, readFields, required, requiredField } from '../../core/fields';
import { badRequest } from '../../core/http-error';
import { accepts, authMember, authOrganization, authState } from '../auth-records';
import { recipientOf, redeemInvitation } from '../connection-invitations';
import { createLink, endLinks, readLink } from '../mailed-links';
import { findMember } from '../members';
import { passwordRoutes } from '../passwords/password-routes';
import { isPassword } from '../passwords/passwords';
import { providerRoutes } from '../providers/provider-routes';
import { openRegistration, registrationRoutes } from '../registration/registration-routes';
import { codeRoutes } from '../second-factors/code-routes';
import { keyRoutes } from '../second-factors/key-routes';
import { openSession } from '../sessions/sessions';
import { sign } from '../sessions/tokens';
import { SignInCodes } from './sign-in-codes';
import { SignInGuard } from './sign-in-guard';
import { forgetTrustedLogin, listTrustedLogins, trustPerson } from './trusted-logins';

/** Everything that happens before there is a session. */
export function signInRoutes(app: FastifyInstance, context: ServiceContext): void {
  const { db, outbox } = context;
  const codes = new SignInCodes();
  const warn =
    (text: string, linkFor?: (email: string) => string) =>
    (to: string, minutes: number, isTrusted: boolean) =>
      outbox.send({
        to,
        subject: 'Your Halvio account is locked',
        text: `There were too many failed attempts to sign in on ${isTrusted ? 'your own devices' : 'devices that are new to your account'}. You can try again there in ${minutes} minutes${text}.`,
        ...(linkFor && { link: linkFor(to) }),
      });
  const unlockLink = (email: string) =>
    createLink(
      context,
      { purpose: 'unlock', subject: email.trim().toLowerCase() },
      `${context.url}/magic-link-authenticate`,
    );
  const warnWithLink = warn(', or unlock your account at once with this link', unlockLink);
  const codeGuard = new SignInGuard(context, warnWithLink);
  const passwordGuard = new SignInGuard(context, warnWithLink);
  const unlock = (email: string) => [codeGuard, passwordGuard].forEach((guard) => guard.unlock(email));

  // A guard of its own, because neither a right password nor a link in a mail may set the count of wrong codes back.
  const factorGuard = new SignInGuard(context, warn(''));
  codeRoutes(app, context, factorGuard);
  keyRoutes(app, context, factorGuard);

  const personIdOf = (email: string) =>
    db.get<{ id: string }>('SELECT id FROM persons WHERE email = ?', email)?.id;

  /** Tells whoever has proved that an address is theirs to which orgs it belongs. */
  const discover = async (
    email: string,
    request: FastifyRequest,
    reply: FastifyReply,
  ): Promise<DiscoveryResponse> => {
    const personId = personIdOf(email);
    await trustPerson(context, request, reply, personId);
    return {
      email_address: email,
      ...(personId && {
        intermediate_session_token: await sign(db, 'intermediate', { person_id: personId }, '30m'),
      }),
      discovered_organizations: discoveredOrganizations(context, personId),
    };
  };

  app.post('/adminapi/v1/stytch/otps/email/discovery/send', ({ body }): AuthStatusResponse => {
    const email = requiredField(body, 'email_address', isEmail).trim();
    const mail = () => ({
      to: email,
      subject: 'Your Halvio sign-in code',
      text: 'Enter this code to sign in. It works once, for ten minutes.',
      code: codes.issue(email),
    });
    if (codes.isOut(email)) {
      outbox.sendAgain(email.toLowerCase(), mail);
    } else {
      outbox.send(mail());
    }
    return { status_code: 200 };
  });

  app.post(
    '/adminapi/v1/stytch/otps/email/discovery/authenticate',
    async (request, reply): Promise<DiscoveryResponse> => {
      const fields = readFields(request.body, { email_address: isEmail, code: isText });
      const email = required(fields.email_address, 'email_address').trim();
      const code = required(fields.code, 'code');
      await codeGuard.attempt(request, { email, refusal: 'This code is wrong or too old.' }, () =>
        codes.redeem(email, code),
      );
      return discover(email, request, reply);
    },
  );

  app.post('/adminapi/v1/stytch/magic_links/discovery/recipient', ({ body }) => ({
    email_address: recipientOf(db, requiredField(body, 'discovery_magic_links_token', isText)),
  }));
  app.post('/adminapi/v1/stytch/magic_links/discovery/authenticate', (request, reply) => {
    const token = requiredField(request.body, 'discovery_magic_links_token', isText);
    return discover(redeemInvitation(db, token), request, reply);
  });

  app.post('/adminapi/v1/stytch/passwords/authenticate', async (request) => {
    const fields = readFields(request.body, {
      email_address: isEmail,
      password: isText,
      organization_id: isText,
    });
    const email = required(fields.email_address, 'email_address').trim();
    const password = required(fields.password, 'password');
    const member = findMember(db, email, required(fields.organization_id, 'organization_id'));
    const note = (status: AuditEventStatus) => noteSignIn(context, request, member?.id, 'password', status);
    const refusal = 'The e-mail address or the password is wrong.';
    await passwordGuard.attempt(request, { email, refusal }, async () => {
      const isRight = await isPassword(password, member?.passwordHash ?? null);
      if (!isRight) {
        note('Failure');
      }
      return isRight;
    });
    if (!member || !accepts(context, member.id, 'password')) {
      note('Failure');
      throw badRequest('This organization allows no passwords.');
    }
    note('Success');
    return authState(context, openSession(db, { memberId: member.id, primaryFactor: 'password' }));
  });

  app.post(
    '/adminapi/v1/stytch/magic_links/authenticate',
    async (request, reply): Promise<AuthStateResponse> => {
      const token = requiredField(request.body, 'magic_links_token', isText);
      const link = readLink(db, token, 'unlock', 'registration');
      const registration =
        link.purpose === 'registration' && openRegistration(context, link.subject, 'magic_link');
      // Only now, so that whoever is refused reads the same when they follow it again.
      endLinks(db, link);
      if (registration) {
        return registration;
      }
      unlock(link.subject);
      // The mail has proved the address, so that strangers can't lock its owner out here again at once.
      await trustPerson(context, request, reply, personIdOf(link.subject));
      // Without tokens: who can read a mail isn't signed in yet.
      return {};
    },
  );

  passwordRoutes(app, context, passwordGuard, unlock);
  providerRoutes(app, context, passwordGuard);
  registrationRoutes(app, context);

  app.get('/adminapi/v1/trustedlogins', (request) => listTrustedLogins(context, request));
  app.delete<{ Params: { email: string; authOrgId: string } }>(
    '/adminapi/v1/trustedlogins/:email/:authOrgId',
    (request, reply) => forgetTrustedLogin(context, request, reply, request.params),
  );
}

/** The orgs that a person belongs to, without those that they only visit through a connection. */
function discoveredOrganizations(context: ServiceContext, personId: string | undefined) {
  return context.db
    .all<{ id: string; org_id: string }>(
      `SELECT id, org_id FROM users
       WHERE person_id = ? AND home_user_id IS NULL AND removed_at IS NULL ORDER BY rowid`,
      personId ?? null,
    )
    .map(({ id, org_id }) => ({
      organization: authOrganization(context, org_id),
      membership: { member: authMember(context, id) },
    }));
}
