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
  readonly forceNotificationUserGroups?: string;
  readonly forceNotificationUserIds?: readonly string[];
  readonly forceNotificationUserGroupIds?: readonly string[];
}
