import { isAllowedMember } from './is-allowed-member';
import { isOutsider } from './is-outsider';

/** Whom an org lets do something. The ids count only beside "specific users". */
export interface Choice {
  readonly groups: readonly ('OrgOwners' | 'OrgAdmins' | 'Members' | 'SpecificUsers')[];
  readonly userIds?: readonly string[] | null;
  readonly userGroupIds?: readonly string[] | null;
}

interface Person {
  readonly id: string;
  readonly isGuestUser?: boolean;
  readonly isConnectedUser?: boolean;
  readonly isOwner: boolean;
  readonly isAdmin: boolean;
  readonly groupIds: ReadonlySet<string>;
}

/** Whether the org lets this person do it. Guests and people of connected orgs never may. */
export function isChosen({ groups, userIds, userGroupIds }: Choice, person: Person): boolean {
  const isIn = {
    OrgOwners: () => person.isOwner,
    OrgAdmins: () => person.isAdmin,
    Members: () => true,
    SpecificUsers: () => isAllowedMember(person.id, person.groupIds, userIds, userGroupIds),
  };
  return !isOutsider(person) && groups.some((group) => Object.hasOwn(isIn, group) && isIn[group]());
}
