import { MemberRole, rankOf } from '@common/people/member-roles';

import { ServiceContext } from '../../core/context';
import { Database } from '../../core/database';
import { Place, mayGrant } from './place';

/** The highest first. Everything below is what people start with. */
const MANAGING: readonly MemberRole[] = ['Owner', 'Administrator', 'Moderator'];

/** For the day on which somebody brings them back. To be called before they leave. */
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

/** Whoever is back starts from what they are now, however they came. */
export function forgetFormerRole(db: Database, placeId: string, userId: string): void {
  db.run('DELETE FROM former_roles WHERE place_id = ? AND user_id = ?', placeId, userId);
}

/** What somebody was when they left, as far as the person who adds them may grant it. */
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
