/*
 * Adds and removes people and user groups and sets their roles, with one set of methods for
 * channels and spaces alike. The caller builds the place, and the changing methods append their
 * own piece to it, so it has to be a finished, escaped path without a slash at its end. Reading
 * the represented groups takes a chat id instead.
 */
import { Service } from '@angular/core';

import { MemberRole } from '@common/people/member-roles';
import { RepresentedUserGroup } from '@common/protocol/group-access-records';

import { FeatureApi } from '../feature-api';
import { path } from '../path';

/**
 * The REST client of the people and groups in channels and spaces. `place` is the path of one: `channelPath` or
 * `spacePath`.
 */
@Service()
export class MembersApi extends FeatureApi {
  addChatMembers(place: string, userIdsToAdd: readonly string[]): Promise<unknown> {
    return this.post(`${place}/memberships`, { userIdsToAdd });
  }

  removeChatMember(place: string, userId: string): Promise<unknown> {
    // With the place of space s and the user u this gives v1/orgs/[org]/spaces/s/memberships/u.
    // Inside the template the slashes of the place would be escaped.
    return this.delete(place + path`/memberships/${userId}`);
  }

  updateRole(place: string, userId: string, role: MemberRole): Promise<unknown> {
    return this.put(place + path`/memberships/${userId}/role`, { role });
  }

  assignUserGroups(place: string, userGroupIds: readonly string[]): Promise<unknown> {
    return this.post(`${place}/userGroups`, { userGroupIds });
  }

  removeUserGroup(place: string, userGroupId: string): Promise<unknown> {
    return this.delete(place + path`/userGroups/${userGroupId}`);
  }

  setUserGroupRole(place: string, userGroupId: string, role: MemberRole): Promise<unknown> {
    return this.put(place + path`/userGroups/${userGroupId}/role`, { role });
  }

  getRepresentedUserGroups(chatId: string): Promise<RepresentedUserGroup[]> {
    return this.get(path`v1/orgs/[org]/internalchats/${chatId}/representedUserGroups`);
  }
}
