import type { ScopedRole } from '@common/protocol/permission';

import type { Work } from '../core/work';

declare module '../core/context' {
  interface ServiceContext {
    /** Resources that define roles of their own, or that follow changes of people and groups. */
    readonly peopleExtensions: PeopleExtension[];
  }
}

/**
 * Lets another resource take part in changes of people. Its functions run in the same transaction, so that
 * both changes succeed or neither does.
 */
export interface PeopleExtension {
  /** Roles that the user has on records of this resource; scopes end with the record's id. */
  scopedRoles?(userId: string, orgId: string): readonly ScopedRole[];
  /** Whether the user wants no notifications right now. */
  isDoNotDisturbActive?(userId: string): boolean;
  /** Called when a person has chosen after how many days without a message their direct messages are hidden. */
  hidingTimeChanged?(work: Work, personId: string): void;
  /** Also called when guests become members. */
  usersAdded?(work: Work, orgId: string, userIds: readonly string[]): void;
  /** Called when members have become guests. */
  usersRestricted?(work: Work, orgId: string, userIds: readonly string[]): void;
  rolesChanged?(work: Work, orgId: string, userIds: readonly string[]): void;
  usersRemoved?(work: Work, orgId: string, userIds: readonly string[]): void;
  /** Called when people have come into a space or chat, or have left it. */
  placeMembersChanged?(work: Work, place: { id: string; orgId: string }, userIds: readonly string[]): void;
  /** Also called when a group is deleted, with all its members as removed. */
  groupMembersChanged?(work: Work, change: GroupMembersChange): void;
}

export interface GroupMembersChange {
  readonly orgId: string;
  readonly groupId: string;
  readonly addedUserIds: readonly string[];
  readonly removedUserIds: readonly string[];
}
