import type { GroupType, Roles, User } from '@client/core/records/people-records';
import { isOutsider } from '@common/people/is-outsider';

import { ServiceContext } from '../core/context';
import { Work } from '../core/work';
import { usersOfOrg } from '../people/users';
import { createGroup, setGroupMembers } from './user-groups';

interface DerivedGroup {
  readonly id: string;
  readonly group_type: GroupType;
  readonly derived_from: string | null;
}

/** Creates the groups that every org has from the start. */
export function createDerivedGroups(context: ServiceContext, orgId: string): void {
  const ofRole = (name: string, derivedFrom: Roles, iconEmoji: string, iconColor: number) =>
    createGroup(context, orgId, { name, groupType: 'RoleDerived', derivedFrom, iconEmoji, iconColor });
  ofRole('Organization Owners', 'Org Owner', 'crown', 4);
  ofRole('Organization Admins', 'Org Admin', 'award', 9);
  ofRole('Teammates', 'Member', 'group', 13);
  createGroup(context, orgId, { name: 'Guest Users', groupType: 'GuestDerived', iconColor: 17 });
  createGroup(context, orgId, { name: 'Connected Users', groupType: 'ConnectedDerived', iconColor: 20 });
}

/** Updates the groups that the service fills itself. Call it after any change of the org's people. */
export function recomputeDerivedGroups(work: Work, orgId: string): void {
  const { context } = work;
  const people = usersOfOrg(context, orgId).filter(({ userType }) => userType === 'Internal');
  const homeOrgs = homeOrgOfConnectedUsers(context, orgId);
  const groups = context.db.all<DerivedGroup>(
    `SELECT id, group_type, derived_from FROM user_groups WHERE org_id = ? AND group_type <> 'Static'`,
    orgId,
  );
  for (const group of groups) {
    const members = people.filter((user) => belongsTo(user, group, homeOrgs));
    setGroupMembers(
      work,
      { id: group.id, orgId },
      members.map(({ id }) => id),
    );
  }
}

function belongsTo(user: User, group: DerivedGroup, homeOrgs: ReadonlyMap<string, string>): boolean {
  switch (group.group_type) {
    case 'RoleDerived':
      return !isOutsider(user) && (user.roles ?? []).some(({ role }) => role === group.derived_from);
    case 'GuestDerived':
      return user.isGuestUser === true;
    case 'ConnectedDerived':
      return user.isConnectedUser === true;
    case 'ConnectedOrgDerived':
      return homeOrgs.get(user.id) === group.derived_from;
    case 'Static':
      return false;
  }
}

function homeOrgOfConnectedUsers({ db }: ServiceContext, orgId: string): ReadonlyMap<string, string> {
  const rows = db.all<{ id: string; home_org_id: string }>(
    `SELECT users.id, home.org_id AS home_org_id
     FROM users JOIN users AS home ON home.id = users.home_user_id WHERE users.org_id = ?`,
    orgId,
  );
  return new Map(rows.map((row) => [row.id, row.home_org_id]));
}
