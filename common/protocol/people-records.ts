import { PresenceStatus } from './chat-enums';
import { TextOf, textEnum } from './text-enum';

export const UserType = textEnum('Internal', 'Bot', 'IntegrationBot', 'Zib');
export type UserType = TextOf<typeof UserType>;

/** Roles in an org, as the service names them. */
export const Roles = {
  Member: 'Member',
  OrgOwner: 'Org Owner',
  OrgAdmin: 'Org Admin',
  HalvioAdmin: 'Halvio Admin',
} as const;
export type Roles = TextOf<typeof Roles>;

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
  /** Whether the person belongs to another org that is connected with this one. */
  readonly isConnectedUser?: boolean;
  /** The connections through which a connected user is here. */
  readonly connectedUserAssociations?: readonly { readonly externalConnectionId: string }[];
  readonly isInCall?: boolean;
  readonly currentStatus?: UserStatus | null;
}

/** Whether somebody with this address belongs to the org. */
export interface AccountReportEntry {
  readonly emailAddress: string;
  readonly isInOrg: boolean;
  /** Whether they have been invited, and haven't joined yet. */
  readonly isPending: boolean;
}

export const ProfileExtraField = textEnum('None', 'JobTitle', 'Location');
export type ProfileExtraField = TextOf<typeof ProfileExtraField>;

export const ProfileFieldEditPolicy = textEnum('User', 'UserAndOrgOwnersAdmins', 'OrgOwnersAdminsOnly');
export type ProfileFieldEditPolicy = TextOf<typeof ProfileFieldEditPolicy>;

/** Who may ring through muted notifications. */
export const ForceNotificationUserGroup = textEnum(
  'OrgOwners',
  'OrgAdmins',
  'ChannelOwners',
  'Members',
  'GuestUsers',
  'ConnectedUsers',
  'SpecificUsers',
);
export type ForceNotificationUserGroup = TextOf<typeof ForceNotificationUserGroup>;

export const CallRoomCreatorGroup = textEnum('OrgOwners', 'OrgAdmins', 'Members', 'SpecificUsers');
export type CallRoomCreatorGroup = TextOf<typeof CallRoomCreatorGroup>;

export const FileLibraryManagerGroup = CallRoomCreatorGroup;
export type FileLibraryManagerGroup = CallRoomCreatorGroup;

export const EmojiUploadGroup = textEnum(
  'OrgOwnersAdminsOnly',
  'Everyone',
  'OrgOwnersAdminsAndSpecificUsers',
);
export type EmojiUploadGroup = TextOf<typeof EmojiUploadGroup>;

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
export const GroupType = textEnum(
  'Static',
  'RoleDerived',
  'GuestDerived',
  'ConnectedDerived',
  'ConnectedOrgDerived',
);
export type GroupType = TextOf<typeof GroupType>;

export interface UserGroup {
  readonly id: string;
  readonly rowVersion?: string;
  readonly orgId: string;
  readonly name: string;
  readonly groupType: GroupType;
  /** `null` for people from connected orgs, who aren't told. */
  readonly userCount: number | null;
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

export const NameDisplayPreference = textEnum('FullName', 'Nickname');
export type NameDisplayPreference = TextOf<typeof NameDisplayPreference>;

/** What the Arrow Up key does in an empty message input. */
export const ArrowUpBehavior = textEnum('Edit', 'Focus');
export type ArrowUpBehavior = TextOf<typeof ArrowUpBehavior>;

/** A person's own settings, which follow them into every org. Unknown fields go back as they came. */
export interface PersonSettings {
  readonly nameDisplayPreference?: NameDisplayPreference | null;
  readonly autoDetectTimezone?: boolean | null;
  readonly timezone?: string | null;
  /** Null if conversations are never hidden. */
  readonly autoHideInactiveDmsDays?: number | null;
  readonly enableReducedMotion?: boolean | null;
  readonly arrowUpBehavior?: ArrowUpBehavior | null;
  readonly autoCompleteTodoGroups?: boolean | null;
  /** Emoji in colon form, in the order of pinning. */
  readonly pinnedEmojis?: readonly string[] | null;
  readonly pinnedOrgs?: readonly string[] | null;
  readonly [field: string]: unknown;
}
