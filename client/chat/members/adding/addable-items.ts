import { OrgUser } from '@client/orgs/users/org-user';
import { personTexts } from '@client/orgs/users/person-fields';
import { UserGroup } from '@common/protocol/people-records';

import { isLiveMember } from '../../store/members/members';
import { PlaceMembers } from '../place-members';

export const MOST_GROUPS = 25;

/** Somebody or a group that can be added to a channel or space. */
export type AddableItem = AddablePerson | AddableGroup;

interface AddablePerson {
  readonly id: string;
  readonly kind: 'user';
  readonly displayName: string;
  readonly searchedText: string;
  readonly user: OrgUser;
}

interface AddableGroup {
  readonly id: string;
  readonly kind: 'group';
  readonly displayName: string;
  readonly searchedText: string;
  readonly group: UserGroup;
}

export function personItem(user: OrgUser): AddablePerson {
  const { id, email, displayName, fullName } = user;
  return {
    id,
    kind: 'user',
    displayName: displayName || fullName || email || '',
    searchedText: personTexts(user).join(' '),
    user,
  };
}

export const groupItem = (group: UserGroup): AddableGroup => ({
  id: group.id,
  kind: 'group',
  displayName: group.name,
  searchedText: group.name,
  group,
});

/**
 * The selected people and groups that aren't members yet. A former attempt may have added some before it
 * failed.
 */
export function missingFrom({ memberships, userGroups = [] }: PlaceMembers, items: readonly AddableItem[]) {
  const granted = new Set(userGroups.map(({ id }) => id));
  return {
    users: items.flatMap((item) =>
      item.kind === 'user' && !isLiveMember(memberships, item.id) ? item.user : [],
    ),
    groups: items.flatMap((item) => (item.kind === 'group' && !granted.has(item.id) ? item.group : [])),
  };
}

export const hasRoomFor = ({ userGroups = [] }: PlaceMembers, groups: readonly UserGroup[]) =>
  userGroups.length + groups.length <= MOST_GROUPS;
