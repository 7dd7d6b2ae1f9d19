import { ChatMembership, ChatUserGroupGrant, SpaceMembership } from '@common/protocol/chat-records';

/** Who belongs to a channel or space, and the groups that bring people there. */
export interface PlaceMembers {
  readonly id: string;
  readonly memberships?: readonly (ChatMembership | SpaceMembership)[];
  readonly userGroups?: readonly ChatUserGroupGrant[];
}
