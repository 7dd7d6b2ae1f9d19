import { PresenceStatus } from './chat-enums';
import { GroupType, Org, PersonSettings, User, UserStatus } from './people-records';

interface MembershipChange {
  readonly groupId: string;
  readonly addedUserIds?: readonly string[];
  readonly removedUserIds?: readonly string[];
}

/** What each of these messages carries beside its type and uuid. */
interface PeopleSocketFields {
  OrgUpdated: Partial<Omit<Org, 'id'>> & { readonly orgId: string };
  OrgSecurityPolicyUpdated: object;

  /** Carries the whole record: fields that are missing here are empty. */
  UserUpdated: Partial<Omit<User, 'id'>> & { readonly userId: string };
  UserRolesUpdated: { readonly userId: string };
  UserDeleted: { readonly userId: string; readonly email?: string; readonly orgId: string };
  UserAdded: { readonly email?: string; readonly orgId: string };
  UsersAdded: { readonly userIds: readonly string[] };
  UserStatusUpdated: Omit<UserStatus, 'id'> & { readonly statusId: string };
  UserStatusRemoved: { readonly userId: string };
  UserIsInCallUpdated: { readonly userId: string; readonly isInCall: boolean };

  OrgInternalChatOnlineUsersUpdated: {
    readonly usersWhoConnected?: readonly string[];
    readonly usersWhoDisconnected?: readonly string[];
  };
  InternalUserPresenceChanged: { readonly userId?: string; readonly presence?: PresenceStatus };
  DoNotDisturbStarted: { readonly userId: string };
  DoNotDisturbEnded: { readonly userId: string };

  UserGroupCreated: {
    readonly groupId: string;
    readonly orgId: string;
    readonly name: string;
    readonly groupType: GroupType;
    readonly iconEmoji?: string | null;
    readonly iconColor?: number | null;
    readonly isSystemDefined?: boolean;
    readonly derivedFromExternalOrgId?: string | null;
    readonly userCount?: number | null;
  };
  UserGroupUpdated: {
    readonly groupId: string;
    readonly name: string;
    readonly iconEmoji?: string | null;
    readonly iconColor?: number | null;
  };
  UserGroupDeleted: { readonly groupId: string };
  UserGroupMembershipChanged: MembershipChange;

  PersonSettingsUpdated: PersonSettings;
}

export type PeopleSocketEvent = keyof PeopleSocketFields;

/** One socket message about an org and its people, told apart by its `type`. */
export type PeopleSocketMessage = {
  [Type in PeopleSocketEvent]: { readonly type: Type } & PeopleSocketFields[Type];
}[PeopleSocketEvent];

/** The message of one type. */
export type PeopleMessage<Type extends PeopleSocketEvent> = PeopleSocketFields[Type];
