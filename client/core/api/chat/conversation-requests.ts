/*
 * Sends the requests for chats, spaces and sections, for their people and groups, and for asking,
 * approving and denying roles in them. The class is abstract, so it is used through a subclass,
 * and BaseApiService supplies the HTTP methods. Four resources made by registerCRUDMethods cover
 * listing, reading, creating, changing and deleting; the other methods add what goes beyond that.
 * Channels are addressed with channelPath, or with chatPath where other chats are allowed too, and
 * spaces by their id. The class keeps no records, so after a change the callers have to bring
 * their own up to date.
 */
import { BaseApiService } from '../../http/base-api.service';
import {
  ChatTypes,
  ConversationKind,
  InternalChatMemberRole,
  SpaceMembershipRole,
} from '../../records/chat-enums';
import {
  ChatSection,
  ChatThreadSummary,
  HalvioRequest,
  InternalChat,
  MessageBlock,
  Space,
} from '../../records/chat-records';
import { RepresentedUserGroup, UserGroupAssignment } from '../../records/group-access-records';
import { GuidUtils } from '../../utils/guid-utils';
import { path } from '../path';
import { ChatReference, channelPath, chatPath, isChannel } from './chat-paths';

/** What a new channel or direct message starts with. */
export interface NewChat {
  readonly type: ChatTypes;
  readonly name: string;
  readonly purpose?: string;
  readonly memberUserIds: readonly string[];
  readonly channelColor: number;
  /** Empty for direct messages. */
  readonly spaceId: string;
  readonly chatSectionId?: string;
}

export interface NewThread {
  readonly type: typeof ChatTypes.Thread;
  readonly name: string;
  readonly channelColor: number;
  readonly parentChannelId: string;
  readonly parentMessageId: string;
  /** None when files have to follow into the thread first. */
  readonly initialMessage?: { readonly body: readonly MessageBlock[] };
  readonly forceMessageNotification?: boolean;
}

export interface NewSection {
  readonly name: string;
  readonly type: ConversationKind;
  readonly spaceId?: string;
}

export interface NewSpace {
  readonly name: string;
  readonly purpose?: string;
  readonly iconColor?: number;
  readonly iconEmoji?: string;
  /** The cropped image in base64, in place of colour and emoji. */
  readonly iconImageData?: string;
  readonly isMandatory?: boolean;
  readonly autoMembership?: boolean;
}

/**
 * Taken from the HalvioRequest record, so a change of these fields there reaches both methods that
 * create requests.
 */
export type RoleRequest = Pick<HalvioRequest['request'], 'type' | 'requestedRole' | 'targetUserId'>;

/** The records below one path; new ones are described by `New`. */
export interface Resource<Entity extends object, New extends object> {
  get(): Promise<Entity[]>;
  getById(id: string): Promise<Entity>;
  /** Answers with the new record's id. */
  post(body: New): Promise<string | undefined>;
  patch(id: string, change: Partial<Entity>): Promise<unknown>;
  delete(id: string): Promise<unknown>;
}

/**
 * Further conditions are joined to this with and, so it has to stay a single condition that needs
 * no brackets.
 */
const OPEN = "Status ne 'Archived'";
const WITH_ACCESS = 'Memberships,UserGroups';
const CHATS = 'v1/orgs/[org]/internalchats';
const OWN_CHATS = 'v1/orgs/[org]/user/internalchats';
const SECTIONS = `${OWN_CHATS}/sections`;

/** Chats, spaces and sections, and who belongs to them. */
export abstract class ConversationRequests extends BaseApiService {
  /**
   * Shares its path with threads, and only the filter for get keeps the two apart. The methods
   * that take an id are given no filter here, so the id alone decides which chat they reach.
   */
  readonly directMessages: Resource<InternalChat, NewChat> = this.registerCRUDMethods<InternalChat>(CHATS, {
    get: { $filter: `${OPEN} and Type eq 'Direct'`, $expand: 'Memberships' },
  });
  readonly threads: Resource<InternalChat, NewThread> = this.registerCRUDMethods<InternalChat>(CHATS, {
    get: { $filter: `${OPEN} and Type eq 'Thread'`, $expand: 'Memberships' },
  });
  /**
   * Registered without options, so the list is neither filtered nor expanded here.
   */
  readonly sections: Resource<ChatSection, NewSection> = this.registerCRUDMethods<ChatSection>(SECTIONS);
  /**
   * getById has the same options as get, so a space that is read alone asks for members and groups
   * just as the list does.
   */
  readonly spaces: Resource<Space, NewSpace> = this.registerCRUDMethods<Space>('v1/orgs/[org]/spaces', {
    get: { $filter: OPEN, $expand: WITH_ACCESS },
    getById: { $filter: OPEN, $expand: WITH_ACCESS },
  });

  getMyChannels(): Promise<InternalChat[]> {
    // Shuts out one type instead of naming the wanted ones, so direct messages and both kinds of
    // channel come with one request.
    const params = { $filter: `${OPEN} and Type ne 'Thread'`, $expand: WITH_ACCESS };
    return this.get(OWN_CHATS, { params });
  }

  getMyChannel(chatId: string): Promise<InternalChat> {
    // The same $expand as in getMyChannels, so a chat that is read again asks for the same parts
    // as in that list.
    const params = { $filter: OPEN, $expand: WITH_ACCESS };
    return this.get(path`v1/orgs/[org]/user/internalchats/${chatId}`, { params });
  }

  getPublicChannels(withMemberships = false): Promise<InternalChat[]> {
    // With an empty condition the filter stays at all open public channels.
    return this.findPublicChannels('', withMemberships);
  }

  async getPublicChannel(chatId: string, withMemberships = false): Promise<InternalChat | undefined> {
    // The id becomes part of the filter's text.
    if (!GuidUtils.isGuid(chatId)) {
      // No request is sent for a text that is not a GUID, so undefined means either such a text or
      // that no open public channel has this id.
      return undefined;
    }
    return (await this.findPublicChannels(` and Id eq ${chatId}`, withMemberships))[0];
  }

  createChannel(channel: NewChat): Promise<string | undefined> {
    // The whole record is the body, so the space id is sent there as well as in the address.
    return this.post(path`v1/orgs/[org]/spaces/${channel.spaceId}/channels`, channel, {
      returnLocationHeader: true,
    });
  }

  updateChannel(channel: InternalChat): Promise<unknown> {
    // The complete channel is sent as the change, not just the altered fields, so the caller's
    // copy should be up to date in all of them.
    return this.patch(channelPath(channel), channel);
  }

  archiveChat(chat: ChatReference): Promise<unknown> {
    // The type decides the path and also the last word: archive for a channel below its space,
    // archivechat for any other chat below the org.
    return this.post(`${chatPath(chat)}/${isChannel(chat) ? 'archive' : 'archivechat'}`, null);
  }

  hideDirectChat(chatId: string): Promise<unknown> {
    // Goes to the user path, so it concerns the signed-in person's view, while archiveChat
    // addresses the chat itself.
    return this.post(path`v1/orgs/[org]/user/internalchats/${chatId}/setVisibility`, { isVisible: false });
  }

  getThreadSummaries(chatId: string): Promise<ChatThreadSummary[]> {
    const params = { $filter: OPEN };
    return this.get(path`v1/orgs/[org]/user/internalchats/${chatId}/threadsummaries`, { params });
  }

  getRepresentedUserGroups(chatId: string): Promise<RepresentedUserGroup[]> {
    return this.get(path`v1/orgs/[org]/internalchats/${chatId}/representedUserGroups`);
  }

  getUserGroupAssignments(userGroupId: string): Promise<UserGroupAssignment[]> {
    // Starts from the group and not, like the method above, from a chat.
    return this.get(path`v1/orgs/[org]/userGroups/${userGroupId}/assignments`);
  }

  addChatMembers(channel: ChatReference, userIdsToAdd: readonly string[]): Promise<unknown> {
    return this.post(`${channelPath(channel)}/memberships`, { userIdsToAdd });
  }

  removeChatMember(channel: ChatReference, userId: string): Promise<unknown> {
    // The result of channelPath is joined on outside the template, which would otherwise escape
    // its slashes.
    return this.delete(channelPath(channel) + path`/memberships/${userId}`);
  }

  updateRole(channel: ChatReference, userId: string, role: InternalChatMemberRole): Promise<unknown> {
    return this.put(channelPath(channel) + path`/memberships/${userId}/role`, { role });
  }

  joinChannel(channel: ChatReference): Promise<unknown> {
    // POST joins and DELETE leaves on the same address, which names no user. For other people
    // there are addChatMembers and removeChatMember.
    return this.post(`${channelPath(channel)}/user/membership`, null);
  }

  leaveChannel(channel: ChatReference): Promise<unknown> {
    return this.delete(`${channelPath(channel)}/user/membership`);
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
    // Does for a group what updateRole does for a person. As a PUT it replaces the role, so
    // sending the same one again changes nothing more.
    return this.put(channelPath(channel) + path`/userGroups/${userGroupId}/role`, { role });
  }

  addSpaceMembers(spaceId: string, userIdsToAdd: readonly string[]): Promise<unknown> {
    // The methods for spaces mirror those for channels, but take a space id in place of a
    // ChatReference and SpaceMembershipRole for roles.
    return this.post(path`v1/orgs/[org]/spaces/${spaceId}/memberships`, { userIdsToAdd });
  }

  removeSpaceMember(spaceId: string, userId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/spaces/${spaceId}/memberships/${userId}`);
  }

  setSpaceMembershipRole(spaceId: string, userId: string, role: SpaceMembershipRole): Promise<unknown> {
    return this.put(path`v1/orgs/[org]/spaces/${spaceId}/memberships/${userId}/role`, { role });
  }

  assignSpaceUserGroups(spaceId: string, userGroupIds: readonly string[]): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/spaces/${spaceId}/userGroups`, { userGroupIds });
  }

  removeSpaceUserGroup(spaceId: string, userGroupId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/spaces/${spaceId}/userGroups/${userGroupId}`);
  }

  setSpaceUserGroupRole(spaceId: string, userGroupId: string, role: SpaceMembershipRole): Promise<unknown> {
    return this.put(path`v1/orgs/[org]/spaces/${spaceId}/userGroups/${userGroupId}/role`, { role });
  }

  /** An object URL, which the caller has to revoke. */
  getSpaceIcon(spaceId: string, version: number): Promise<string> {
    // The version is part of the address, so two versions of an icon have different addresses. The
    // template escapes only inserted values, so the question mark still starts the query.
    return this.getImage(path`v1/orgs/[org]/spaces/${spaceId}/icon?version=${version}`);
  }

  /** `imageData`: the cropped image in base64. */
  updateSpaceIcon(spaceId: string, imageData: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/spaces/${spaceId}/icon`, { imageData });
  }

  deleteSpaceIcon(spaceId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/spaces/${spaceId}/icon`);
  }

  archiveSpace(spaceId: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/spaces/${spaceId}/archive`, null);
  }

  /** `spaceId` is left out for sections of direct messages. */
  reorderSections(
    sectionType: ConversationKind,
    sectionIds: readonly string[],
    spaceId?: string,
  ): Promise<unknown> {
    // A missing spaceId drops out when the body becomes JSON, because undefined is not written.
    // The new order is that of the ids in the array.
    return this.post(`${SECTIONS}/reorder`, { sectionType, sectionIds, spaceId });
  }

  createChannelRequest(channel: ChatReference, request: RoleRequest): Promise<string | undefined> {
    return this.post(`${channelPath(channel)}/requests`, request, { returnLocationHeader: true });
  }

  createSpaceRequest(spaceId: string, request: RoleRequest): Promise<string | undefined> {
    return this.post(path`v1/orgs/[org]/spaces/${spaceId}/requests`, request, { returnLocationHeader: true });
  }

  getHalvioRequests(): Promise<HalvioRequest[]> {
    // The filter keeps to pending requests, and the address names no channel or space.
    return this.get('v1/orgs/[org]/halvioRequests', { params: { $filter: "Status eq 'Pending'" } });
  }

  approveSpaceRequest(spaceId: string, requestId: string): Promise<unknown> {
    // The address names the space, the request and, in its last word, the decision, so the body is
    // null.
    return this.post(path`v1/orgs/[org]/spaces/${spaceId}/requests/${requestId}/approve`, null);
  }

  denySpaceRequest(spaceId: string, requestId: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/spaces/${spaceId}/requests/${requestId}/deny`, null);
  }

  approveChannelRequest(channel: ChatReference, requestId: string): Promise<unknown> {
    // The counterpart for channels. The channel needs its spaceId, since channelPath puts it into
    // the address.
    return this.post(channelPath(channel) + path`/requests/${requestId}/approve`, null);
  }

  denyChannelRequest(channel: ChatReference, requestId: string): Promise<unknown> {
    return this.post(channelPath(channel) + path`/requests/${requestId}/deny`, null);
  }

  private findPublicChannels(condition: string, withMemberships: boolean): Promise<InternalChat[]> {
    // The condition is added unescaped, so a caller has to check any id in it first, as
    // getPublicChannel does.
    const $filter = `${OPEN} and Type eq 'Public'${condition}`;
    return this.get(CHATS, { params: withMemberships ? { $filter, $expand: 'Memberships' } : { $filter } });
  }
}
