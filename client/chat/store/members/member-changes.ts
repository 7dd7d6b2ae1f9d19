import { ChatMembership, ChatUserGroupGrant, SpaceMembership } from '@common/protocol/chat-records';

import {
  AssignedGroup,
  RoleChange,
  withGroupRole,
  withGroups,
  withNewMembers,
  withRoles,
  withoutGroup,
  withoutMembers,
} from './members';

/** Who belongs to a chat or a space. */
interface Access<Member> {
  readonly memberships?: readonly Member[];
  readonly userGroups?: readonly ChatUserGroupGrant[];
}

export type AccessChange<Member> = (access: Access<Member>) => Access<Member>;

/** Changes of members and groups, which chats and spaces have in common. */
export abstract class MemberChanges<Member extends ChatMembership | SpaceMembership> {
  /** Writes changed members or groups into the record of a chat or space. */
  protected abstract patchAccess(id: string, change: AccessChange<Member>): void;

  rolesChanged(id: string, changes: readonly RoleChange[]): void {
    this.patchAccess(id, ({ memberships, userGroups }) => ({
      memberships: withRoles(memberships, changes, userGroups),
    }));
  }

  groupsAssigned(id: string, groups: readonly AssignedGroup[]): void {
    this.patchAccess(id, ({ userGroups }) => ({ userGroups: withGroups(userGroups, groups) }));
  }

  groupRemoved(id: string, groupId: string): void {
    this.patchAccess(id, ({ userGroups }) => ({ userGroups: withoutGroup(userGroups, groupId) }));
  }

  groupRoleChanged(id: string, groupId: string, role: string): void {
    this.patchAccess(id, ({ userGroups }) => ({ userGroups: withGroupRole(userGroups, groupId, role) }));
  }

  /**
   * Shows people whom the signed-in person has just added. Their roles come with the event, which may have
   * arrived already.
   */
  protected expectMembers(id: string, added: readonly Member[]): void {
    this.patchAccess(id, ({ memberships }) => ({ memberships: withNewMembers(memberships, added) }));
  }

  protected addMembers(id: string, added: readonly Member[]): void {
    const roles = added.map(({ user, role }) => ({ userId: user.id, role }));
    this.patchAccess(id, ({ memberships, userGroups }) => ({
      memberships: withRoles(withNewMembers(memberships, added), roles, userGroups),
    }));
  }

  protected removeMembers(id: string, userIds: readonly string[]): void {
    this.patchAccess(id, ({ memberships }) => ({ memberships: withoutMembers(memberships, userIds) }));
  }
}
