/*
 * Computes the next state of the user groups, without requests or side effects; the facade runs
 * these functions inside `patchState`. Groups and member lists are two collections under the same
 * group ids. A group may lack an entry in the second, which means that its members aren't loaded,
 * not that it has none. Functions that drop groups therefore clear both collections.
 */
import {
  CollectionState,
  newCollection,
  withEntities,
  withMerged,
  withReplaced,
  withoutIds,
} from '@client/core/facade/collection-state';
import { UserGroup } from '@common/protocol/people-records';
import { PeopleMessage } from '@common/protocol/people-socket-events';

export interface GroupMember {
  readonly userId: string;
}

export interface UserGroupMemberships {
  /** The group's id. */
  readonly id: string;
  readonly memberships: readonly GroupMember[];
}

export interface UserGroupsState {
  readonly groups: CollectionState<UserGroup>;
  /** The members of the groups for which somebody has asked. */
  readonly groupMemberships: CollectionState<UserGroupMemberships>;
}

export const initialGroupsState: UserGroupsState = {
  groups: newCollection(),
  groupMemberships: newCollection(),
};

/**
 * Membership events from the socket are passed in this shape too, so either list may be absent.
 */
export interface MembersChange {
  readonly addedUserIds?: readonly string[];
  readonly removedUserIds?: readonly string[];
}

/** Applies a change to a list of members. Known members keep their place, and nobody is in it twice. */
function changedMembers(
  members: readonly GroupMember[],
  { addedUserIds = [], removedUserIds = [] }: MembersChange,
): readonly GroupMember[] {
  // Removal comes before addition, so an id in both lists ends up as a member, at the end. Members
  // a and b, with a removed and b and c added, become b and c.
  const removed = new Set(removedUserIds);
  const left = members.filter(({ userId }) => !removed.has(userId));
  const known = new Set(left.map(({ userId }) => userId));
  const added = [...new Set(addedUserIds)].filter((userId) => !known.has(userId));
  return [...left, ...added.map((userId) => ({ userId }))];
}

/** Changes the member list, when it is loaded, and the number of members. */
export function withMembersChanged(
  state: UserGroupsState,
  groupId: string,
  change: MembersChange,
): UserGroupsState {
  // Undefined if the members aren't loaded; `memberships` is then undefined too, and the spread
  // below adds nothing.
  const held = state.groupMemberships.entityMap.get(groupId);
  const memberships = held && changedMembers(held.memberships, change);
  const { addedUserIds = [], removedUserIds = [] } = change;
  const difference = addedUserIds.length - new Set(removedUserIds).size;
  // The new list's length is the better count, since it allows for people who were already in.
  // Without a list the difference is applied, but not below 0: a count of 1 with two removed gives
  // 0. An undisclosed count stays null.
  return {
    ...state,
    groupMemberships: withReplaced(state.groupMemberships, groupId, (list) => ({
      ...list,
      ...(memberships && { memberships }),
    })),
    groups: withReplaced(state.groups, groupId, (group) => ({
      ...group,
      userCount:
        group.userCount === null ? null : (memberships?.length ?? Math.max(0, group.userCount + difference)),
    })),
  };
}

/** Replaces the list of groups, and drops the members of groups that are gone. */
export function withAllGroups(state: UserGroupsState, groups: readonly UserGroup[]): UserGroupsState {
  const all = withEntities(state.groups, groups);
  // Compared with the new collection, so `all` has to be built first.
  const goneIds = [...state.groupMemberships.entityMap.keys()].filter((id) => !all.entityMap.has(id));
  return { groups: all, groupMemberships: withoutIds(state.groupMemberships, goneIds) };
}

/** Adds a new group with an empty member list, so that its members needn't be loaded. */
export function withGroupCreated(
  state: UserGroupsState,
  message: PeopleMessage<'UserGroupCreated'>,
): UserGroupsState {
  const { groupId: id, orgId, name, groupType, iconEmoji, iconColor } = message;
  const { isSystemDefined, derivedFromExternalOrgId, userCount = 0 } = message;
  const looks = { orgId, name, groupType, iconEmoji, iconColor, isSystemDefined, derivedFromExternalOrgId };
  // Guest and connected counts start at 0 because nothing taken from the message gives them; a
  // later read of the group fills them in.
  const group = { id, ...looks, userCount, guestUserCount: 0, connectedUserCount: 0 };
  return {
    ...state,
    groups: withMerged(state.groups, [group]),
    groupMemberships: withMerged(state.groupMemberships, [{ id, memberships: [] }]),
  };
}

/**
 * The name is taken as it comes, whereas a missing emoji or colour keeps the old one. `??` matters
 * for the colour, because 0 is a valid number there and must not count as missing.
 */
export function withGroupUpdated(
  state: UserGroupsState,
  { groupId, name, iconEmoji, iconColor }: PeopleMessage<'UserGroupUpdated'>,
): UserGroupsState {
  return {
    ...state,
    groups: withReplaced(state.groups, groupId, (group) => ({
      ...group,
      name,
      iconEmoji: iconEmoji ?? group.iconEmoji,
      iconColor: iconColor ?? group.iconColor,
    })),
  };
}

export function withoutGroup(state: UserGroupsState, groupId: string): UserGroupsState {
  return {
    ...state,
    groups: withoutIds(state.groups, [groupId]),
    groupMemberships: withoutIds(state.groupMemberships, [groupId]),
  };
}
