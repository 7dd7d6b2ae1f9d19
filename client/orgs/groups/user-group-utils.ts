/*
 * Turns users and user groups into mention matches, icons and sentences, and holds no state. Most
 * of the decisions rest on `isExternalCohort`: a cohort consists of outsiders by definition, while
 * another group has them when its guest or connected count is above zero. The warnings for
 * assigning groups sort them by that split and leave the text to the two functions below the
 * class, which call back into it for counts and phrases. Phrases with nothing to say come back
 * blank, and callers filter them out or test for that.
 */
import { StringUtils } from '@client/core/utils/string-utils';
import { ExternalConnection_Fill } from '@client/ui-kit/icons/generated/ExternalConnection_Fill';
import { Guest_Fill } from '@client/ui-kit/icons/generated/Guest_Fill';
import { Icon } from '@client/ui-kit/icons/icon';
import { MentionMatch } from '@client/ui-kit/mentions/mention-match';
import { UserGroupAssignment } from '@common/protocol/group-access-records';
import { GroupType, Org, User, UserGroup, UserType } from '@common/protocol/people-records';

import { IdentityAvatar, avatarPhotoUrl, buildIdentityAvatar } from '../identity-avatar/identity-avatar';
import { SpaceIcons } from '../space-icons';

type GroupKind = Pick<UserGroup, 'groupType'>;
type GroupCounts = GroupKind & Pick<UserGroup, 'guestUserCount' | 'connectedUserCount'>;
/** The fields of the other org that connections contain. */
type ConnectedOrg = Pick<Org, 'logoUrl' | 'logoVersion' | 'avatarColor'>;
type AssignedGroup = GroupCounts & Pick<UserGroup, 'name' | 'userCount'>;

/** The role that a group has in one place. */
export interface GroupGrant {
  readonly spaceId: string;
  readonly spaceName: string;
  readonly channelId?: string;
  readonly channelName?: string;
  readonly channelType?: string;
  readonly role: string;
}

/**
 * The index is the number itself, so the order matters: `COUNT_WORDS[2]` is "two".
 */
const COUNT_WORDS = ['zero', 'one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten'];

/**
 * Partial, because a type such as `Static` has no hint; `systemGroupTooltip` then leaves the
 * second sentence out.
 */
const SYSTEM_GROUP_HINTS: Partial<Record<GroupType, string>> = {
  RoleDerived: 'Membership is based on teammate roles.',
  GuestDerived: 'Includes every guest user in your organization, now and in the future.',
  ConnectedDerived: 'Includes every connected user in your organization, now and in the future.',
  ConnectedOrgDerived: 'Includes everyone connected from this organization, now and in the future.',
};

/**
 * Null and undefined count as 0, so 1, null and 2 add up to 3 instead of spoiling the total.
 */
const sum = (numbers: readonly (number | null | undefined)[]) =>
  numbers.reduce<number>((a, b) => a + (b ?? 0), 0);
/**
 * Works by exclusion: a role counts as elevated unless it is missing, blank, `Contributor` or
 * `Guest`. A role name that is new to this code is therefore elevated too.
 */
const isElevated = (role: string | null | undefined): role is string =>
  Boolean(role) && role !== 'Contributor' && role !== 'Guest';

/** How people and user groups show in pickers, and what to say before outsiders get in with a group. */
export class UserGroupUtils {
  static identityToMentionFields(identity: IdentityAvatar): Partial<MentionMatch> {
    const fields = { avatarShape: identity.squircle ? 'squircle' : 'circle', isApp: identity.isApp };
    switch (identity.kind) {
      case 'Photo':
        return { ...fields, avatarUrl: avatarPhotoUrl(identity) };
      case 'Icon':
        return { ...fields, svgIcon: identity.icon };
      // Covers the identities with neither photo nor icon, which are drawn from name and colour.
      default:
        return { ...fields, avatarName: identity.name, avatarColor: identity.color };
    }
  }

  /**
   * The identity is built from the user unless the caller passes one. `||` makes a blank full name
   * fall back to the email, which `??` would not do. Integration bots show no email, and a user
   * flagged as both connected and guest gets the connected mark, because that is tested first.
   */
  static userToMentionMatch(user: User, identity = buildIdentityAvatar({ user })): MentionMatch {
    const { id, fullName, email, userType, isConnectedUser, isGuestUser } = user;
    return {
      id,
      value: fullName || email,
      ...this.identityToMentionFields(identity),
      secondaryValue: userType === UserType.IntegrationBot ? undefined : email,
      isConnectedUser,
      isGuestUser,
      statusSvg: isConnectedUser ? ExternalConnection_Fill : isGuestUser ? Guest_Fill : undefined,
    };
  }

  static userGroupToMentionMatch(group: UserGroup, connectedOrg?: ConnectedOrg): MentionMatch {
    const { id, name: value, groupType, userCount, guestUserCount, connectedUserCount, iconColor } = group;
    const isCohort = this.isExternalCohort(groupType);
    // In a cohort the phrase would just repeat what the group is. A static group of 5 with 1 guest
    // and 2 connected users reads "5 members · 1 guest and 2 connected users".
    const outsiders = isCohort ? '' : this.guestConnectedPhrase(guestUserCount, connectedUserCount);
    const match = {
      id,
      value,
      secondaryValue: [this.size(userCount), outsiders].filter(Boolean).join(' · '),
    };
    // Without the org's data, a group derived from a connected org falls through to the cohort
    // icon below.
    if (groupType === GroupType.ConnectedOrgDerived && connectedOrg) {
      const { logoUrl, logoVersion, avatarColor } = connectedOrg;
      // The version goes into the address so that a new logo isn't hidden by a cached one: version
      // 4 adds `?v=4`. The `logoUrl &&` below keeps a missing address missing instead of gluing
      // the version to it.
      const version = logoVersion === undefined ? '' : `?v=${logoVersion}`;
      return { ...match, avatarUrl: logoUrl && logoUrl + version, avatarColor, avatarShape: 'squircle' };
    }
    const svgIcon = this.userGroupSvgIcon(group);
    // Cohorts are coloured by a CSS class, the same ones that the icon component uses; other
    // groups by their own colour number, or 0 if they have none.
    return isCohort
      ? {
          ...match,
          svgIcon,
          svgIconClass: groupType === GroupType.GuestDerived ? 'icon-info' : 'icon-highlight',
        }
      : { ...match, svgIcon, avatarColor: iconColor ?? 0 };
  }

  /** "3 members"; nothing for people who aren't told. */
  static size(count: number | null): string {
    // Zero is a known number and gives "0 members"; the blank is for null.
    return count === null ? '' : StringUtils.count(count, 'member');
  }

  static userGroupSvgIcon({ groupType, iconEmoji }: GroupKind & Pick<UserGroup, 'iconEmoji'>): Icon | '' {
    // Cohorts are matched before the emoji is looked at, so an emoji stored on one has no effect.
    if (this.isExternalCohort(groupType)) {
      return groupType === GroupType.GuestDerived ? Guest_Fill : ExternalConnection_Fill;
    }
    // A missing emoji falls back to the `group` icon. A name that `SpaceIcons` doesn't know gives
    // a blank, which callers have to expect.
    return SpaceIcons.get(iconEmoji ?? 'group') ?? '';
  }

  /** Whether the service fills the group with people from outside. */
  static isExternalCohort(groupType: GroupType): boolean {
    return (
      groupType === GroupType.GuestDerived ||
      groupType === GroupType.ConnectedDerived ||
      groupType === GroupType.ConnectedOrgDerived
    );
  }

  static groupHasExternalUsers({ groupType, guestUserCount, connectedUserCount }: GroupCounts): boolean {
    // A cohort counts even while it is empty, because people can join it later.
    return this.isExternalCohort(groupType) || sum([guestUserCount, connectedUserCount]) > 0;
  }

  /** "1 guest and 2 connected users". */
  static guestConnectedPhrase(guests = 0, connected = 0): string {
    // A count of 0 is falsy and drops out, so 0 and 2 give "2 connected users" without an "and",
    // and two zeros give a blank.
    return [
      guests && StringUtils.count(guests, 'guest'),
      connected && StringUtils.count(connected, 'connected user'),
    ]
      .filter(Boolean)
      .join(' and ');
  }

  /**
   * Looks at the types alone, so the caller should pass groups already known to bring in external
   * users. A single ordinary group among cohorts is enough for the second title.
   */
  static externalAssignmentWarningTitle(groups: readonly GroupKind[]): string {
    const isOne = groups.length <= 1;
    return groups.every(({ groupType }) => this.isExternalCohort(groupType))
      ? `Add system-managed ${isOne ? 'group' : 'groups'}?`
      : `Add ${isOne ? 'group' : 'groups'} with external users?`;
  }

  static externalAssignmentWarning(groups: readonly AssignedGroup[], target: 'channel' | 'space'): string {
    // Groups without outsiders are dropped first; the rest go to exactly one of the two lists. If
    // both are empty, the whole warning is blank and there is nothing to confirm.
    const outside = groups.filter((group) => this.groupHasExternalUsers(group));
    const cohorts = outside.filter(({ groupType }) => this.isExternalCohort(groupType));
    const mixed = outside.filter((group) => !cohorts.includes(group));
    return [cohortWarning(cohorts, target), mixedWarning(mixed, target)].filter(Boolean).join('\n\n');
  }

  /** Begins with a blank, because it follows another sentence. */
  static externalRoleGrantWarning(group: GroupCounts, roleText: string): string {
    if (this.isExternalCohort(group.groupType)) {
      return ` This is a system-managed group of external users, so anyone who joins it later will also be granted ${roleText}.`;
    }
    const outsiders = this.guestConnectedPhrase(group.guestUserCount, group.connectedUserCount);
    // Without outsiders the blank phrase itself is returned, so the result can be appended to a
    // sentence unconditionally.
    return outsiders && ` The group contains ${outsiders}, who will be elevated past their default access.`;
  }

  /** The places where a group gives its members a higher role than everybody has. */
  static elevatedGroupGrants(assignments: readonly UserGroupAssignment[]): GroupGrant[] {
    // A space's own grant comes before those of its channels, and a channel is checked even if the
    // role in its space isn't elevated. `role` is set again after the spread because the guard
    // narrows `channel.role` but not the spread object.
    return assignments.flatMap(({ spaceId, spaceName, role, channels }) => [
      ...(isElevated(role) ? [{ spaceId, spaceName, role }] : []),
      ...channels.flatMap((channel) =>
        isElevated(channel.role) ? [{ spaceId, spaceName, ...channel, role: channel.role }] : [],
      ),
    ]);
  }

  /**
   * Needs at least one guest or connected user in `users`, because the phrase is the object of the
   * sentence. Teammates who are neither aren't counted.
   */
  static elevatedGrantIntro(
    users: readonly Pick<User, 'isGuestUser' | 'isConnectedUser'>[],
    target: string,
  ): string {
    const outsiders = this.guestConnectedPhrase(
      users.filter(({ isGuestUser }) => isGuestUser).length,
      users.filter(({ isConnectedUser }) => isConnectedUser).length,
    );
    return `Adding ${outsiders} to ${target} grants them elevated access:`;
  }

  /**
   * Expects at least one name. One name has its own sentence; from two on, the count word, the
   * list and the closing word have to agree.
   */
  static leaveBlockedByGroupsMessage(names: readonly string[]): string {
    const [first = ''] = names;
    if (names.length === 1) {
      return `Your membership comes from the group ${first}.\nTo leave, ask an admin to remove you from it.`;
    }
    const count = this.countWord(names.length);
    // Two names are joined by "and" alone. For A, B and C, the slice gives "A, B" and the last
    // name follows after ", and ".
    const list =
      names.length === 2 ? names.join(' and ') : `${names.slice(0, -1).join(', ')}, and ${names.at(-1)}`;
    const all = names.length === 2 ? 'both' : `all ${count}`;
    return `Your membership comes from ${count} groups: ${list}.\nTo leave, ask an admin to remove you from ${all}.`;
  }

  static countWord(count: number): string {
    // Numbers past ten have no word and appear as digits, so 11 gives "11".
    return COUNT_WORDS[count] ?? String(count);
  }

  static systemGroupTooltip(groupType: GroupType): string {
    return ['System-managed group', SYSTEM_GROUP_HINTS[groupType]].filter(Boolean).join('. ');
  }
}

/**
 * A constant declared after the class is fine here, since it is read when a warning is asked for,
 * by which time the module has been evaluated.
 */
const quoted = (groups: readonly Pick<UserGroup, 'name'>[]) =>
  groups.map(({ name }) => `"${name}"`).join(', ');

function cohortWarning(groups: readonly AssignedGroup[], target: string): string {
  if (groups.length === 0) {
    return '';
  }
  // Verb, pronoun and noun are chosen together so that the sentence agrees in number throughout.
  const [are, them, these] =
    groups.length === 1
      ? ['is a system-managed group', 'it', 'the group']
      : ['are system-managed groups', 'them', 'these groups'];
  const sizes = groups.map(({ userCount }) => userCount);
  // One unknown size makes the total unknown, so the text says "all members" instead of a number
  // that is too low. Sizes 3 and 4 give "7 members".
  const members = sizes.includes(null) ? 'all members' : UserGroupUtils.size(sum(sizes));
  return `${quoted(groups)} ${are} of external users. Adding ${them} will bring ${members} into this ${target} now, and anyone who joins ${these} later will be added automatically.`;
}

function mixedWarning(groups: readonly AssignedGroup[], target: string): string {
  if (groups.length === 0) {
    return '';
  }
  const [contain, them] = groups.length === 1 ? ['contains', 'it'] : ['contain', 'them'];
  // Adds up each kind over all groups before phrasing: 1 guest in one group, and 2 guests with 1
  // connected user in another, give "3 guests and 1 connected user". The phrase isn't blank,
  // because the caller passes groups whose counts add up to more than zero.
  const outsiders = UserGroupUtils.guestConnectedPhrase(
    sum(groups.map(({ guestUserCount }) => guestUserCount)),
    sum(groups.map(({ connectedUserCount }) => connectedUserCount)),
  );
  return `${quoted(groups)} ${contain} ${outsiders}. Adding ${them} will grant those external users access to this ${target}.`;
}
