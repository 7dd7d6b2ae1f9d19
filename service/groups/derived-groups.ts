import { isOutsider } from '@common/people/is-outsider';
import type { GroupType, Roles, User } from '@common/protocol/people-records';

import { ServiceContext } from '../core/context';
import { Work } from '../core/work';
import { activeMembers, usersOfOrg } from '../people/users';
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

/**
 * Updates the groups that the service fills itself. Call it after any change of the org's people, with their ids
 * unless it concerns everybody.
 */
export function recomputeDerivedGroups(work: Work, orgId: string, userIds?: readonly string[]): void {
  const { context } = work;
  const changed = userIds ? activeMembers(context, orgId, userIds) : usersOfOrg(context, orgId);
  const people = changed.filter(({ userType }) => userType === 'Internal');
  const homeOrgs = homeOrgsOf(context, people);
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
      userIds,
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

/** The orgs that people come from who are here through a connection. */
function homeOrgsOf({ db }: ServiceContext, people: readonly User[]): ReadonlyMap<string, string> {
  const visitors = people.filter(({ isConnectedUser }) => isConnectedUser).map(({ id }) => id);
  const rows = db.all<{ id: string; home_org_id: string }>(
    `SELECT users.id, home.org_id AS home_org_id FROM users JOIN users AS home ON home.id = users.home_user_id
     WHERE users.id IN (SELECT value FROM json_each(?))`,
    JSON.stringify(visitors),
  );
  return new Map(rows.map((row) => [row.id, row.home_org_id]));
}
