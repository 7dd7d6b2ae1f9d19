import { ChatTypes, InternalChatMemberRole, SpaceMembershipRole } from './chat-enums';
import { GroupReference } from './chat-records';

/** A space that a user group has access to, with its channels that name the group. */
export interface UserGroupAssignment {
  readonly spaceId: string;
  readonly spaceName: string;
  readonly role?: SpaceMembershipRole;
  readonly channels: readonly {
    readonly channelId: string;
    readonly channelName: string;
    readonly channelType: ChatTypes;
    readonly role?: InternalChatMemberRole;
  }[];
}

/** A user group with those of its members that are in one chat. */
export interface RepresentedUserGroup extends GroupReference {
  readonly groupType: string;
  readonly representedMemberUserIds: readonly string[];
}
