/*
 * Adds the requests for user groups and their members to the inherited ones for people, so one
 * client object offers both. Groups are addressed by id below the current org, and memberships are
 * changed by lists of user ids. Creating a group gives back a string or undefined, not the group
 * itself.
 */
import { UserGroup } from '../../records/people-records';
import { path } from '../path';
import { PeopleRequests } from './people-requests';

/** What a group is called and looks like. */
export type UserGroupLooks = Pick<UserGroup, 'name' | 'iconEmoji' | 'iconColor'>;

/** The user groups of the current org. */
export abstract class GroupRequests extends PeopleRequests {
  getUserGroups(): Promise<UserGroup[]> {
    return this.get('v1/orgs/[org]/userGroups');
  }

  getUserGroup(groupId: string): Promise<UserGroup> {
    return this.get(path`v1/orgs/[org]/userGroups/${groupId}`);
  }

  getUserGroupMemberships(groupId: string): Promise<{ readonly userId: string }[]> {
    return this.get(path`v1/orgs/[org]/userGroups/${groupId}/memberships`);
  }

  createUserGroup(looks: UserGroupLooks): Promise<string | undefined> {
    return this.post('v1/orgs/[org]/userGroups', looks, { returnLocationHeader: true });
  }

  /**
   * The body holds name and icon together, since UserGroupLooks requires the three fields; members
   * are changed through the membership calls instead.
   */
  updateUserGroup(groupId: string, looks: UserGroupLooks): Promise<unknown> {
    return this.patch(path`v1/orgs/[org]/userGroups/${groupId}`, looks);
  }

  deleteUserGroup(groupId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/userGroups/${groupId}`);
  }

  addUserGroupMembers(groupId: string, userIds: readonly string[]): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/userGroups/${groupId}/memberships`, { userIds });
  }

  /**
   * The user ids travel in the body of the DELETE, so one request removes several members and the
   * path names just the group.
   */
  removeUserGroupMembers(groupId: string, userIds: readonly string[]): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/userGroups/${groupId}/memberships`, { body: { userIds } });
  }
}
