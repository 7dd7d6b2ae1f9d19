/*
 * Adds and removes the people and user groups of a channel and sets their roles. The changing
 * methods build their address with channelPath, so the channel they are given needs its spaceId as
 * well as its id. Reading the represented groups takes the bare chat id instead.
 */
import { Service } from '@angular/core';

import { InternalChatMemberRole } from '@common/protocol/chat-enums';
import { RepresentedUserGroup } from '@common/protocol/group-access-records';

import { FeatureApi } from '../feature-api';
import { path } from '../path';
import { ChatReference, channelPath } from './chat-paths';

/** The REST client of the people and groups in channels. */
@Service()
export class ChannelMembersApi extends FeatureApi {
  addChatMembers(channel: ChatReference, userIdsToAdd: readonly string[]): Promise<unknown> {
    // Takes many people at once in the body, while removal and roles name one person in the
    // address.
    return this.post(`${channelPath(channel)}/memberships`, { userIdsToAdd });
  }

  removeChatMember(channel: ChatReference, userId: string): Promise<unknown> {
    // channelPath has already escaped its ids, so only the new piece goes through path; escaping
    // the whole again would turn its slashes into %2F.
    return this.delete(channelPath(channel) + path`/memberships/${userId}`);
  }

  updateRole(channel: ChatReference, userId: string, role: InternalChatMemberRole): Promise<unknown> {
    return this.put(channelPath(channel) + path`/memberships/${userId}/role`, { role });
  }

  assignChannelUserGroups(channel: ChatReference, userGroupIds: readonly string[]): Promise<unknown> {
    return this.post(`${channelPath(channel)}/userGroups`, { userGroupIds });
  }

  removeChannelUserGroup(channel: ChatReference, userGroupId: string): Promise<unknown> {
    return this.delete(channelPath(channel) + path`/userGroups/${userGroupId}`);
  }

  setChannelUserGroupRole(
    channel: ChatReference,
    userGroupId: string,
    role: InternalChatMemberRole,
  ): Promise<unknown> {
    return this.put(channelPath(channel) + path`/userGroups/${userGroupId}/role`, { role });
  }

  getRepresentedUserGroups(chatId: string): Promise<RepresentedUserGroup[]> {
    return this.get(path`v1/orgs/[org]/internalchats/${chatId}/representedUserGroups`);
  }
}
