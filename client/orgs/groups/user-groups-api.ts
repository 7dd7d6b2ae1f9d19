/*
 * Maps operations on user groups and their memberships to REST requests, one request per method.
 * It keeps no state: `UserGroupsFacade` calls it and stores the results. Group and user ids enter
 * the address through the `path` tag, while `[org]` stays in it as written, so no method takes an
 * org id.
 */
import { Service } from '@angular/core';

import { AdminApi } from '@client/core/api/admin-api';
import { path } from '@client/core/api/path';
import { UserGroup } from '@common/protocol/people-records';

/** What a group is called and looks like. */
export type UserGroupLooks = Pick<UserGroup, 'name' | 'iconEmoji' | 'iconColor'>;

/** The REST client of the user groups of the current org. */
@Service()
export class UserGroupsApi extends AdminApi {
  getUserGroups(): Promise<UserGroup[]> {
    return this.get('v1/orgs/[org]/userGroups');
  }

  getUserGroup(groupId: string): Promise<UserGroup> {
    return this.get(path`v1/orgs/[org]/userGroups/${groupId}`);
  }

  getUserGroupMemberships(groupId: string): Promise<{ readonly userId: string }[]> {
    return this.get(path`v1/orgs/[org]/userGroups/${groupId}/memberships`);
  }

  /**
   * The string comes from the response's location header, not from a body, and may be missing. The
   * facade uses it as the new group's id.
   */
  createUserGroup(looks: UserGroupLooks): Promise<string | undefined> {
    return this.post('v1/orgs/[org]/userGroups', looks, { returnLocationHeader: true });
  }

  /**
   * The body holds just the fields that are passed, so a field left out isn't mentioned to the
   * service.
   */
  updateUserGroup(groupId: string, changes: Partial<UserGroupLooks>): Promise<unknown> {
    return this.patch(path`v1/orgs/[org]/userGroups/${groupId}`, changes);
  }

  deleteUserGroup(groupId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/userGroups/${groupId}`);
  }

  addUserGroupMembers(groupId: string, userIds: readonly string[]): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/userGroups/${groupId}/memberships`, { userIds });
  }

  /**
   * Uses the same address as adding members; the HTTP method tells them apart, and the ids travel
   * in the body.
   */
  removeUserGroupMembers(groupId: string, userIds: readonly string[]): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/userGroups/${groupId}/memberships`, { body: { userIds } });
  }

  /** The ids of the groups that the user belongs to. */
  getUserGroupIds(userId: string): Promise<string[]> {
    return this.get(path`v1/orgs/[org]/users/${userId}/userGroups`);
  }
}
