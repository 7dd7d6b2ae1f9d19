/*
 * Registers the routes for checking a password's strength, mailing a reset link, using that link,
 * and changing a password while signed in. The last two meet in replacePassword, which stores the
 * hash, ends open links and revokes sessions, and which both call inside a transaction. Hashing is
 * awaited before that transaction, and live connections of ended sessions are cut after it. Only
 * the mailed link leads to a new session; after a change the person has to sign in again.
 */
import { FastifyInstance } from 'fastify';

import type { AuthStatusResponse } from '@common/protocol/auth-records';

import { noteSignIn } from '../../audit/sign-in-log';
import { ServiceContext } from '../../core/context';
import { Database } from '../../core/database';
import { isEmail, isText, readFields, required, requiredField } from '../../core/fields';
import { found } from '../../core/http-error';
import { accepts, authState, memberRow } from '../auth-records';
import { requireCaller } from '../caller';
import { clientAddress, createLink, endLinks, readLink, redeemLink } from '../mailed-links';
import { isMemberRegistered, mailRegistration } from '../registration/registrations';
import { liveSession, openSession, revokeSessionsOf } from '../sessions/sessions';
import { SignInGuard } from '../sign-in/sign-in-guard';
import { passwordStrength, requireStrong } from './password-strength';
import { hashPassword, isPassword } from './passwords';

/** New passwords, for people who know theirs and for those who have forgotten it. */
export function passwordRoutes(
  app: FastifyInstance,
  context: ServiceContext,
  guard: SignInGuard,
  unlock: (email: string) => void,
): void {
  const { db, events, outbox } = context;

  // Needs no session, so it also serves people who come with a mailed link.
  app.post('/adminapi/v1/stytch/passwords/strength_check', ({ body }) =>
    passwordStrength(requiredField(body, 'password', isText)),
  );

  app.post('/adminapi/v1/stytch/passwords/email/reset/start', ({ body }): AuthStatusResponse => {
    const fields = readFields(body, {
      organization_id: isText,
      email_address: isEmail,
      reset_password_redirect_url: isText,
    });
    // Checked before the account is looked up, so a wrong address gets the same 400 whether or not
    // there is an account.
    const address = clientAddress(
      context,
      required(fields.reset_password_redirect_url, 'reset_password_redirect_url'),
    );
    const email = required(fields.email_address, 'email_address').trim();
    // Unlike findMember, this also finds members who haven't registered, because they get a mail
    // too. Rows of visits are left out, as the password belongs to the user at home.
    const member = db.get<{ id: string }>(
      `SELECT users.id FROM users JOIN persons ON persons.id = person_id JOIN orgs ON orgs.id = org_id
       WHERE email = ? AND stytch_id = ? AND home_user_id IS NULL AND removed_at IS NULL`,
      email,
      required(fields.organization_id, 'organization_id'),
    );
    if (member && !isMemberRegistered(context, member.id)) {
      // There is no password yet: the registration is the way to the first one.
      mailRegistration(context, member.id, `${context.url}/registration-authenticate`);
    } else if (member && accepts(context, member.id, 'password')) {
      // The link is made inside the callback, so a token is stored only when the outbox really
      // builds the mail.
      outbox.sendAgain(`password ${member.id}`, () => ({
        to: email,
        subject: 'Reset your Halvio password',
        text: 'Choose a new password with this link. It works once, for an hour.',
        link: createLink(context, { purpose: 'password-reset', subject: member.id }, address),
      }));
    }
    // Strangers get the same answer, so that nobody learns here who has an account.
    return { status_code: 200 };
  });

  app.post('/adminapi/v1/stytch/passwords/email/reset', async (request) => {
    const fields = readFields(request.body, { password_reset_token: isText, password: isText });
    const token = required(fields.password_reset_token, 'password_reset_token');
    const password = required(fields.password, 'password');
    // Only reads the link. A dead one is refused before the costly hashing, and a password that is
    // too weak leaves a good one usable.
    readLink(db, token, 'password-reset');
    await requireStrong(password);
    const passwordHash = await hashPassword(password);
    // The link is checked again here, because another request may have used it during the awaits
    // above. Of two requests with the same token, the second then fails and changes nothing.
    const { session, ended, email } = db.transaction(() => {
      const { subject: memberId } = redeemLink(db, token, 'password-reset');
      const { person_id: personId } = memberRow(context, memberId);
      // The order of these properties matters: replacePassword revokes the person's sessions, and
      // would end the new one as well if that were opened first.
      return {
        ended: replacePassword(db, { memberId, personId }, passwordHash),
        session: openSession(db, { memberId, primaryFactor: 'password' }),
        email: db.get<{ email: string }>('SELECT email FROM persons WHERE id = ?', personId)?.email ?? '',
      };
    });
    // Comes after the transaction, so that nobody is disconnected for a change that was rolled
    // back.
    events.disconnect(({ sessionId }) => ended.includes(sessionId));
    unlock(email);
    noteSignIn(context, request, session.memberId, 'reset');
    // A new password doesn't stand in for a second factor: authState may still mark this session
    // as half finished.
    return authState(context, session);
  });

  // The session decides whose password is changed, and not the ids in the body.
  app.post(
    '/adminapi/v1/stytch/passwords/existing_password/reset',
    async (request): Promise<AuthStatusResponse> => {
      const { personId, sessionId } = await requireCaller(db, request);
      // During a visit the caller's userId is the user in the other org. The password is that of
      // the member at home, whom only the session names.
      const { memberId } = found(liveSession(db, sessionId));
      const fields = readFields(request.body, { existing_password: isText, new_password: isText });
      const existing = required(fields.existing_password, 'existing_password');
      const password = required(fields.new_password, 'new_password');
      // Comes before the guard, so that a new password which is too weak is no attempt at the old
      // one.
      await requireStrong(password);
      const member = found(
        db.get<{ email: string; hash: string | null }>(
          'SELECT email, password_hash AS hash FROM users JOIN persons ON persons.id = person_id WHERE users.id = ?',
          memberId,
        ),
      );
      const tried = { email: member.email, refusal: 'The current password is wrong.' };
      // The guard runs the comparison and throws the refusal, so the lines below are reached only
      // with the right password.
      await guard.attempt(request, tried, () => isPassword(existing, member.hash));
      const passwordHash = await hashPassword(password);
      // The session that sent this request is among those that end.
      const ended = db.transaction(() => replacePassword(db, { memberId, personId }, passwordHash));
      events.disconnect((listener) => ended.includes(listener.sessionId));
      return { status_code: 200 };
    },
  );
}

/**
 * Changes a password, and ends other sessions and open links: whoever knew the old password may still be signed in, and
 * whoever reads the person's mail may hold a link that would set yet another one. Returns the sessions that have ended.
 */
function replacePassword(
  db: Database,
  { memberId, personId }: { readonly memberId: string; readonly personId: string },
  passwordHash: string,
): string[] {
  // The password belongs to one member, but the sessions are revoked by person, so this can reach
  // further than the org whose password has changed.
  db.run('UPDATE users SET password_hash = ? WHERE id = ?', passwordHash, memberId);
  endLinks(db, { purpose: 'password-reset', subject: memberId });
  return revokeSessionsOf(db, personId);
}
