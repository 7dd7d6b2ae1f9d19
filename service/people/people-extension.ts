import type { ScopedRole } from '@client/core/records/permission';

import type { Work } from '../core/work';

declare module '../core/context' {
  interface ServiceContext {
    /** Resources that give people roles of their own or follow changes of people and groups. */
    readonly peopleExtensions: PeopleExtension[];
  }
}

/**
 * How another resource takes part in what happens to people. The hooks run inside the transaction of
 * the change, so that both hold or neither does.
 */
export interface PeopleExtension {
  /** Roles that the user has on records of this resource; scopes end with the record's id. */
  scopedRoles?(userId: string, orgId: string): readonly ScopedRole[];
  /** Whether the user wants no notifications right now. */
  isDoNotDisturbActive?(userId: string): boolean;
  /** Also when guests become teammates. */
  usersAdded?(work: Work, orgId: string, userIds: readonly string[]): void;
  usersRemoved?(work: Work, orgId: string, userIds: readonly string[]): void;
  /** Also when a group goes: then all its members are removed. */
  groupMembersChanged?(work: Work, change: GroupMembersChange): void;
}

export interface GroupMembersChange {
  readonly orgId: string;
  readonly groupId: string;
  readonly addedUserIds: readonly string[];
  readonly removedUserIds: readonly string[];
}
