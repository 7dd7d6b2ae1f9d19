import { PlaceMembers } from '@client/chat/members/place-members';
import { isManaging } from '@client/chat/members/roles/role-rules';
import { isLive } from '@client/chat/store/members/members';
import { sortByText } from '@client/core/utils/sorting';
import { UserGroupUtils } from '@client/orgs/groups/user-group-utils';
import { OrgUser, hasJoined } from '@client/orgs/users/org-user';
import { personTexts } from '@client/orgs/users/person-fields';
import { holdsWords, searchWords } from '@client/ui-kit/mentions/search-words';
import { TableSort } from '@client/ui-kit/table/table-config';
import { MemberRole } from '@common/people/member-roles';
import { GroupReference } from '@common/protocol/chat-records';
import { GroupType, UserGroup } from '@common/protocol/people-records';

/** A member in the list. */
export interface MemberRow {
  readonly id: string;
  readonly user: OrgUser;
  readonly displayName: string;
  readonly role: MemberRole;
  readonly roleViaGroup: boolean;
  readonly viaUserGroups: readonly GroupReference[];
  readonly groupCount: number;
  readonly hasPendingRequest: boolean;
}

export interface GroupRow extends GroupReference {
  readonly groupType: GroupType;
  readonly memberCount: number | null;
  readonly role: MemberRole;
  /** The org's record of the group, with its icon and members. */
  readonly group: UserGroup | undefined;
  readonly isSystemManaged: boolean;
  readonly systemBadgeTooltip: string;
}

/** The live members whose records are loaded, by name. */
export function memberRows(
  { memberships = [], userGroups = [] }: PlaceMembers,
  users: ReadonlyMap<string, OrgUser>,
): readonly MemberRow[] {
  const groupRoles = new Map(userGroups.map(({ id, role }) => [id, role]));
  const rows = memberships.filter(isLive).flatMap((membership): MemberRow[] => {
    const { role, viaUserGroups = [], hasPendingRequest = false } = membership;
    const user = users.get(membership.user.id);
    return user
      ? [
          {
            id: user.id,
            user,
            displayName: user.displayName ?? '',
            role,
            roleViaGroup: isManaging(role) && viaUserGroups.some(({ id }) => groupRoles.get(id) === role),
            viaUserGroups,
            groupCount: viaUserGroups.length,
            hasPendingRequest,
          },
        ]
      : [];
  });
  return sortByText(rows, 'displayName', false);
}

/** How many people look after the place. */
export const ownerCountOf = ({ memberships = [] }: PlaceMembers) =>
  memberships.filter(
    (membership) => membership.role === 'Owner' && isLive(membership) && hasJoined(membership.user),
  ).length;

export function groupRows(
  { userGroups = [] }: PlaceMembers,
  groups: ReadonlyMap<string, UserGroup>,
): readonly GroupRow[] {
  const rows = userGroups.map((grant): GroupRow => {
    const groupType = grant.groupType as GroupType;
    return {
      id: grant.id,
      name: grant.name,
      groupType,
      memberCount: grant.memberCount,
      role: grant.role ?? 'Contributor',
      group: groups.get(grant.id),
      isSystemManaged: groupType !== GroupType.Static,
      systemBadgeTooltip: UserGroupUtils.systemGroupTooltip(groupType),
    };
  });
  return sortByText(rows, 'name', false);
}

/** The rows whose name or e-mail address contains the text. */
export function withText(rows: readonly MemberRow[], text: string): readonly MemberRow[] {
  const words = searchWords(text);
  return words.length ? rows.filter(({ user }) => holdsWords(words, ...personTexts(user))) : rows;
}

/** Sorts the rows. They arrive by name, and rows with equally many groups stay in that order. */
export function inOrder(
  rows: readonly MemberRow[],
  { sortProperty, sortDirection }: TableSort,
): readonly MemberRow[] {
  const isDescending = sortDirection === 'desc';
  if (sortProperty === 'groupCount') {
    return rows.toSorted((a, b) => (a.groupCount - b.groupCount) * (isDescending ? -1 : 1));
  }
  return isDescending ? rows.toReversed() : rows;
}
