import { ServiceContext } from '../../core/context';
import { Work } from '../../core/work';
import { Event } from '../../realtime/event-hub';
import { accepts } from '../auth-records';
import { Caller } from '../caller';
import { lacksFactor } from '../second-factors/factors';
import { Session, liveSession } from './sessions';

type Visitor = Pick<Caller, 'sessionId' | 'personId' | 'orgId'>;

/**
 * Whether the way in which the person has signed in is enough for this member. An org's own provider vouches for
 * nobody in other orgs: whoever runs it could let themselves in there under any name.
 */
export function countsFor(
  context: ServiceContext,
  { memberId, primaryFactor }: Session,
  targetId: string,
): boolean {
  const isElsewhere = context.db.get(
    'SELECT 1 FROM users AS own, users AS target WHERE own.id = ? AND target.id = ? AND own.org_id <> target.org_id',
    memberId,
    targetId,
  );
  return !(isElsewhere && primaryFactor === 'sso') && accepts(context, targetId, primaryFactor);
}

/**
 * Whether a session is in the org or could go on there without giving anything more. What comes from an org is only
 * for such sessions: others may have got in where less is asked, or where somebody else decides who the person is.
 * It stays so once the person has left the org.
 */
export function reaches(context: ServiceContext, visitor: Visitor, orgId: string): boolean {
  if (visitor.orgId === orgId) {
    return true;
  }
  const session = liveSession(context.db, visitor.sessionId);
  const member = context.db.get<{ id: string }>(
    `SELECT coalesce(home_user_id, id) AS id FROM users WHERE person_id = ? AND org_id = ? AND is_registered
     ORDER BY removed_at IS NOT NULL, home_user_id IS NOT NULL LIMIT 1`,
    visitor.personId,
    orgId,
  );
  return (
    session !== undefined &&
    member !== undefined &&
    countsFor(context, session, member.id) &&
    !lacksFactor(context, { id: session.id, memberId: member.id })
  );
}

/** The orgs that the person belongs to or has left, as far as the session reaches. */
export const orgIdsInReach = (context: ServiceContext, visitor: Visitor): string[] =>
  context.db
    .all<{ id: string }>('SELECT DISTINCT org_id AS id FROM users WHERE person_id = ?', visitor.personId)
    .map(({ id }) => id)
    .filter((orgId) => reaches(context, visitor, orgId));

/** Sends people something that comes from an org, whichever org they have open. */
export const tellFrom = (
  { context, publish }: Work,
  orgId: string,
  personIds: Iterable<string>,
  event: Event,
): void => publish({ personIds, isMeant: (listener) => reaches(context, listener, orgId) }, event);

/** Sends people an event in those sessions that may know nothing else of the org. */
export const tellBeyond = (
  { context, publish }: Work,
  orgId: string,
  personIds: Iterable<string>,
  event: Event,
): void => publish({ personIds, isMeant: (listener) => !reaches(context, listener, orgId) }, event);
