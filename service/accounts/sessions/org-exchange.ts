import { FastifyRequest } from 'fastify';

import type { AuthStateResponse } from '@common/protocol/auth-records';

import { noteSignIn } from '../../audit/sign-in-log';
import { ServiceContext } from '../../core/context';
import { forbidden } from '../../core/http-error';
import { authMember, authOrganization, authState, memberRow } from '../auth-records';
import { passOnGiven } from '../second-factors/factors';
import { countsFor } from './reach';
import { Session, openSession } from './sessions';

interface Target {
  readonly userId: string;
  readonly orgId: string;
  readonly homeUserId: string | null;
}

/**
 * Continues in another org of the same person, which is given by the vendor's id or by ours. The old session
 * stays valid, because other tabs may still use it.
 */
export async function exchangeSession(
  context: ServiceContext,
  session: Session,
  organizationId: string,
  request: FastifyRequest,
): Promise<AuthStateResponse> {
  const target = findTarget(context, memberRow(context, session.memberId).person_id, organizationId);
  if (!target) {
    throw forbidden('You do not belong to this organization.');
  }
  const memberId = target.homeUserId ?? target.userId;
  if (!countsFor(context, session, memberId)) {
    // Answers without tokens: the org doesn't accept the way in which the person has signed in.
    return {
      member: authMember(context, memberId),
      organization: authOrganization(context, memberRow(context, memberId).org_id),
    };
  }
  const next = context.db.transaction(() => {
    context.db.run(
      'UPDATE users SET last_used_org_id = ? WHERE id = ?',
      target.homeUserId ? target.orgId : null,
      memberId,
    );
    const opened = openSession(context.db, {
      memberId,
      userId: target.userId,
      primaryFactor: session.primaryFactor,
      providerId: session.providerId,
      formerId: session.id,
    });
    passOnGiven(context.db, session, opened);
    noteSignIn(context, request, target.userId, 'exchange');
    return opened;
  });
  return authState(context, next);
}

function findTarget({ db }: ServiceContext, personId: string, organizationId: string): Target | undefined {
  return db.get<Target>(
    `SELECT users.id AS userId, org_id AS orgId, home_user_id AS homeUserId
     FROM users JOIN orgs ON orgs.id = org_id
     WHERE person_id = ? AND (orgs.id = ? OR stytch_id = ?) AND removed_at IS NULL AND users.is_registered
     -- Their own account there, if they have one, before the one that a connection gives them.
     ORDER BY home_user_id IS NOT NULL LIMIT 1`,
    personId,
    organizationId,
    organizationId,
  );
}
