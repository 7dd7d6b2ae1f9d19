import { MemberRole, rankOf } from '@common/people/member-roles';

/** The places whose members have roles. */
export type PlaceKind = 'Channel' | 'Space';

export type ManagingRole = Exclude<MemberRole, 'Contributor' | 'Guest'>;

/** The roles that can be given to members. Spaces have no moderators. */
export const MANAGING_ROLES: Readonly<Record<PlaceKind, readonly ManagingRole[]>> = {
  Channel: ['Owner', 'Administrator', 'Moderator'],
  Space: ['Owner', 'Administrator'],
};

const ROLE_WORDS: Readonly<Record<ManagingRole, string>> = {
  Owner: 'Owner',
  Administrator: 'Admin',
  Moderator: 'Moderator',
};

/** The name of a role, such as "Channel Admin". */
export const roleName = (kind: PlaceKind, role: ManagingRole) => `${kind} ${ROLE_WORDS[role]}`;

export const isManaging = (role: MemberRole | undefined): role is ManagingRole =>
  role !== undefined && role !== 'Contributor' && role !== 'Guest';

/** What the signed-in person may do with the members of a place. */
export interface PlaceRights {
  /** Undefined for people who aren't members. */
  readonly ownRole: MemberRole | undefined;
  readonly canEditMembers: boolean;
  readonly canEditRoles: boolean;
  readonly canCreateRequests: boolean;
  /** The same rights from one level higher: for a channel from its space, for a space from the org. */
  readonly canEditMembersFromAbove: boolean;
  readonly canEditRolesFromAbove: boolean;
}

export interface RatedMember {
  readonly role: MemberRole;
  /** The member has this role through a group, so only the group's role can be changed. */
  readonly roleViaGroup: boolean;
  readonly isViaGroup: boolean;
  readonly isLastOwner: boolean;
}

/** One of the roles that a member can get or lose. */
export interface RoleChoice {
  readonly role: ManagingRole;
  readonly isHeld: boolean;
  /**
   * True if the role changes at once, false if the choice sends a request to the people who may change it.
   */
  readonly isDirect: boolean;
  readonly label: string;
  /** Why the role can't be chosen. Undefined if it can. */
  readonly refusal: string | undefined;
}

export interface MemberRules {
  /** Why the member can't be removed. Undefined if they can. */
  readonly removalRefusal: string | undefined;
  readonly choices: readonly RoleChoice[];
}

/** Nobody gives or takes a role above their own, unless their right comes from above the place. */
function mayChange(rights: PlaceRights, present: MemberRole, wanted: ManagingRole): boolean {
  const { ownRole, canEditRoles, canEditRolesFromAbove } = rights;
  const needed = Math.max(rankOf(present), rankOf(wanted));
  return canEditRolesFromAbove || (canEditRoles && ownRole !== undefined && rankOf(ownRole) >= needed);
}

function labelOf(kind: PlaceKind, role: ManagingRole, isHeld: boolean, isDirect: boolean): string {
  const deed = isHeld ? 'Remove as' : 'Make';
  return `${isDirect ? deed : `Request to ${deed.toLowerCase()}`} ${roleName(kind, role)}`;
}

/** What the signed-in person can do with one member. The service checks the same rules. */
export function rulesForMember(kind: PlaceKind, rights: PlaceRights, member: RatedMember): MemberRules {
  const { role: present, roleViaGroup, isViaGroup, isLastOwner } = member;
  const place = kind.toLowerCase();
  const lastOwner = `You cannot remove the last owner from the ${place}.`;
  const isHigher = isManaging(present) && rankOf(present) > rankOf(rights.ownRole ?? 'Guest');
  const mayRemove = rights.canEditMembersFromAbove || (rights.canEditMembers && !isHigher);

  const choices = MANAGING_ROLES[kind].map((role): RoleChoice => {
    const isHeld = role === present;
    const isDirect = !isLastOwner && mayChange(rights, present, role);
    const isUpToGroup = roleViaGroup && rankOf(present) >= rankOf(role);
    return {
      role,
      isHeld,
      isDirect,
      label: labelOf(kind, role, isHeld, isDirect),
      refusal: isUpToGroup
        ? `This role is granted through a group. Change the group's role in this ${place} instead.`
        : isLastOwner
          ? lastOwner
          : isDirect || rights.canCreateRequests
            ? undefined
            : 'You do not have permission to request role changes',
    };
  });
  return {
    choices,
    removalRefusal: isViaGroup
      ? `This member is in the ${place} through a group. Remove them from the group, or remove the group from the ${place}, instead.`
      : isLastOwner
        ? lastOwner
        : mayRemove
          ? undefined
          : 'You cannot remove a member with a higher role than your own',
  };
}

/** The roles for a group. They can't be requested: people who may not change the role can't choose one. */
export function choicesForGroup(kind: PlaceKind, rights: PlaceRights, present: MemberRole): RoleChoice[] {
  return MANAGING_ROLES[kind].map((role) => {
    const isHeld = role === present;
    const isDirect = mayChange(rights, present, role);
    return {
      role,
      isHeld,
      isDirect,
      label: labelOf(kind, role, isHeld, true),
      refusal: isDirect ? undefined : "You do not have permission to change this group's role",
    };
  });
}
