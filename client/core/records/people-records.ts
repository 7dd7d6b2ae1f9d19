import { PresenceStatus } from './chat-enums';

export const UserType = {
  Internal: 'Internal',
  Bot: 'Bot',
  IntegrationBot: 'IntegrationBot',
  Zib: 'Zib',
} as const;
export type UserType = (typeof UserType)[keyof typeof UserType];

/** Roles in an org, as the service names them. */
export const Roles = {
  Member: 'Member',
  OrgOwner: 'Org Owner',
  OrgAdmin: 'Org Admin',
  HalvioAdmin: 'Halvio Admin',
} as const;
export type Roles = (typeof Roles)[keyof typeof Roles];

/** A person's status: emoji and text, with the time at which it ends. */
export interface UserStatus {
  readonly id: string;
  readonly userId: string;
  readonly status?: string;
  readonly statusText?: string;
  readonly statusEmoji?: string;
  readonly clearAfterDateTime?: string | null;
  readonly statusDurationInMinutes?: number | null;
  readonly presence?: PresenceStatus;
}

/** A status that the person had before and may take again. */
export interface RecentStatus {
  readonly userStatusId: string;
  readonly statusText?: string;
  readonly statusEmoji?: string;
  readonly presence?: PresenceStatus;
  readonly statusDurationInMinutes?: number | null;
}

/** A user of an org. `rowVersion` rises with each change. */
export interface User {
  readonly id: string;
  readonly rowVersion?: string;
  readonly email?: string;
  readonly firstName?: string;
  readonly lastName?: string;
  readonly fullName?: string;
  readonly nickname?: string;
  readonly jobTitle?: string;
  readonly location?: string;
  readonly timezone?: string;
  readonly photoUrl?: string;
  readonly photoVersion?: number;
  readonly avatarColor?: number;
  /** State of the account; "pending" and "invited" wait for the person to accept. */
  readonly status?: string;
  readonly isActive?: boolean;
  readonly userType: UserType;
  readonly roles?: readonly { readonly role: Roles }[];
  readonly isGuestUser?: boolean;
  /** Belongs to another org that is connected with this one. */
  readonly isConnectedUser?: boolean;
  /** The connections through which they do. */
  readonly connectedUserAssociations?: readonly { readonly externalConnectionId: string }[];
  readonly isInCall?: boolean;
  readonly currentStatus?: UserStatus | null;
}

export const ProfileExtraField = { None: 'None', JobTitle: 'JobTitle', Location: 'Location' } as const;
export type ProfileExtraField = (typeof ProfileExtraField)[keyof typeof ProfileExtraField];

export const ProfileFieldEditPolicy = {
  User: 'User',
  UserAndOrgOwnersAdmins: 'UserAndOrgOwnersAdmins',
  OrgOwnersAdminsOnly: 'OrgOwnersAdminsOnly',
} as const;
export type ProfileFieldEditPolicy = (typeof ProfileFieldEditPolicy)[keyof typeof ProfileFieldEditPolicy];

/** Who may ring through muted notifications. */
export const ForceNotificationUserGroup = {
  OrgOwners: 'OrgOwners',
  OrgAdmins: 'OrgAdmins',
  ChannelOwners: 'ChannelOwners',
  Members: 'Members',
  GuestUsers: 'GuestUsers',
  ConnectedUsers: 'ConnectedUsers',
  SpecificUsers: 'SpecificUsers',
} as const;
export type ForceNotificationUserGroup =
  (typeof ForceNotificationUserGroup)[keyof typeof ForceNotificationUserGroup];

export const CallRoomCreatorGroup = {
  OrgOwners: 'OrgOwners',
  OrgAdmins: 'OrgAdmins',
  Members: 'Members',
  SpecificUsers: 'SpecificUsers',
} as const;
export type CallRoomCreatorGroup = (typeof CallRoomCreatorGroup)[keyof typeof CallRoomCreatorGroup];

export const FileLibraryManagerGroup = CallRoomCreatorGroup;
export type FileLibraryManagerGroup = CallRoomCreatorGroup;

export const EmojiUploadGroup = {
  OrgOwnersAdminsOnly: 'OrgOwnersAdminsOnly',
  Everyone: 'Everyone',
  OrgOwnersAdminsAndSpecificUsers: 'OrgOwnersAdminsAndSpecificUsers',
} as const;
export type EmojiUploadGroup = (typeof EmojiUploadGroup)[keyof typeof EmojiUploadGroup];

/** An org with the settings that hold for all its people. Id lists count only beside "specific users". */
export interface Org {
  readonly id: string;
  readonly rowVersion?: string;
  readonly name: string;
  /** The org's id at the authentication vendor. */
  readonly stytchOrgId: string;
  /** User id of the product's own bot persona. */
  readonly zibUserId?: string;
  readonly logoUrl?: string;
  readonly logoVersion?: number;
  readonly avatarColor?: number;
  readonly titlesInChatDisplay?: ProfileExtraField;
  readonly profileFieldEditPolicy?: ProfileFieldEditPolicy;
  readonly forceNotificationUserGroups?: readonly ForceNotificationUserGroup[];
  readonly forceNotificationUserIds?: readonly string[];
  readonly forceNotificationUserGroupIds?: readonly string[] | null;
  readonly callRoomCreatorGroups?: readonly CallRoomCreatorGroup[];
  readonly callRoomCreatorUserIds?: readonly string[];
  readonly callRoomCreatorUserGroupIds?: readonly string[] | null;
  readonly fileLibraryManagerGroups?: readonly FileLibraryManagerGroup[];
  readonly fileLibraryManagerUserIds?: readonly string[];
  readonly fileLibraryManagerUserGroupIds?: readonly string[];
  readonly groupsThatCanUploadEmojis?: EmojiUploadGroup;
  readonly userIdsThatCanUploadEmojis?: readonly string[];
  readonly userGroupIdsThatCanUploadEmojis?: readonly string[] | null;
}

/** How the members of a user group are found. Only static ones are filled by hand. */
export const GroupType = {
  Static: 'Static',
  RoleDerived: 'RoleDerived',
  GuestDerived: 'GuestDerived',
  ConnectedDerived: 'ConnectedDerived',
  ConnectedOrgDerived: 'ConnectedOrgDerived',
} as const;
export type GroupType = (typeof GroupType)[keyof typeof GroupType];

export interface UserGroup {
  readonly id: string;
  readonly rowVersion?: string;
  readonly orgId: string;
  readonly name: string;
  readonly groupType: GroupType;
  readonly userCount: number;
  readonly guestUserCount?: number;
  readonly connectedUserCount?: number;
  /** Key of the space icons; "group" when absent. */
  readonly iconEmoji?: string | null;
  /** Index into the preset colours. */
  readonly iconColor?: number | null;
  readonly isSystemDefined?: boolean;
  /** The org whose people a group of one connected org holds. */
  readonly derivedFromExternalOrgId?: string | null;
}

export interface UserPresence {
  readonly userId: string;
  readonly internalPresence: PresenceStatus;
  readonly isDoNotDisturbActive: boolean;
}

export const NameDisplayPreference = { FullName: 'FullName', Nickname: 'Nickname' } as const;
export type NameDisplayPreference = (typeof NameDisplayPreference)[keyof typeof NameDisplayPreference];

/** What the Arrow Up key does in an empty message input. */
export const ArrowUpBehavior = { Edit: 'Edit', Focus: 'Focus' } as const;
export type ArrowUpBehavior = (typeof ArrowUpBehavior)[keyof typeof ArrowUpBehavior];

/** A person's own settings, which follow them into every org. Unknown fields go back as they came. */
export interface PersonSettings {
  readonly nameDisplayPreference?: NameDisplayPreference | null;
  readonly autoDetectTimezone?: boolean | null;
  readonly timezone?: string | null;
  /** Null: never hide. */
  readonly autoHideInactiveDmsDays?: number | null;
  readonly enableReducedMotion?: boolean | null;
  readonly arrowUpBehavior?: ArrowUpBehavior | null;
  readonly autoCompleteTodoGroups?: boolean | null;
  /** Emoji in colon form, in the order of pinning. */
  readonly pinnedEmojis?: readonly string[] | null;
  readonly pinnedOrgs?: readonly string[] | null;
  readonly [field: string]: unknown;
}
