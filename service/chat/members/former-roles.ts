import { MemberRole, rankOf } from '@common/people/member-roles';

import { ServiceContext } from '../../core/context';
import { Database } from '../../core/database';
import { Place, mayGrant } from './place';

/** The roles that are remembered, the highest first. Everybody starts with one of the lower ones. */
const MANAGING: readonly MemberRole[] = ['Owner', 'Administrator', 'Moderator'];

/** Stores somebody's role for the case that they are added again. Call it before they leave. */
export function rememberRole(db: Database, placeId: string, userId: string): void {
  db.run(
    `INSERT OR REPLACE INTO former_roles (place_id, user_id, role)
     SELECT place_id, user_id, role FROM memberships
     WHERE place_id = ? AND user_id = ? AND role IN (SELECT value FROM json_each(?))`,
    placeId,
    userId,
    JSON.stringify(MANAGING),
  );
}

/** Called when somebody is a member again: from then on only their new role counts. */
export function forgetFormerRole(db: Database, placeId: string, userId: string): void {
  db.run('DELETE FROM former_roles WHERE place_id = ? AND user_id = ?', placeId, userId);
}

/**
 * The role that somebody had when they left, or the highest one below it that the person who adds them may
 * grant.
 */
export function restorableRole(
  context: ServiceContext,
  place: Place,
  userId: string,
  addedBy: string,
): MemberRole | undefined {
  const former = context.db.get<{ role: MemberRole }>(
    'SELECT role FROM former_roles WHERE place_id = ? AND user_id = ?',
    place.id,
    userId,
  );
  return (
    former &&
    MANAGING.find((role) => rankOf(role) <= rankOf(former.role) && mayGrant(context, place, addedBy, [role]))
  );
}
