import { MfaMethod } from './auth-records';
import { Org, User } from './people-records';
import { TextOf, textEnum } from './text-enum';

/** How the people of an org may sign in. */
export interface SecurityPolicy {
  readonly mfaRequired: boolean;
  readonly mfaMethods: readonly MfaMethod[];
  /** Sessions end after this time without activity. */
  readonly inactivityRevokeMinutes: number;
  readonly allowPassword: boolean;
  readonly allowGoogleOauth: boolean;
  readonly allowMicrosoftOauth: boolean;
  readonly allowSso: boolean;
  /** Whether guests have rules of their own, which are the four fields below. Otherwise they sign in like everybody. */
  readonly hasGuestLoginOverrides: boolean;
  readonly allowPasswordForGuestUsers?: boolean;
  readonly allowGoogleOauthForGuestUsers?: boolean;
  readonly allowMicrosoftOauthForGuestUsers?: boolean;
  readonly allowSsoForGuestUsers?: boolean;
  readonly mobileAppInactivityTimeoutSeconds: number;
}

export const ProviderConfigTypes = textEnum('OidcConfig', 'SamlConfig');
export type ProviderConfigTypes = TextOf<typeof ProviderConfigTypes>;

export interface IdentityProviderConfig {
  readonly type: ProviderConfigTypes;
  readonly metadataUrl: string;
  /** The names under which the provider sends what it knows of a person. */
  readonly attributeMapping: {
    readonly email: string;
    readonly first_name: string;
    readonly last_name: string;
    readonly full_name: string;
  };
  readonly clientId: string;
  /** Missing where the service keeps the secret to itself. */
  readonly clientSecret?: string;
  readonly authority: string;
  /** What an admin enters at the provider; set by the service. */
  readonly callbackUrl?: string;
  readonly applicationLoginUri?: string;
  readonly audienceUri?: string;
}

/** An outside service with which the people of an org can sign in. */
export interface IdentityProvider {
  readonly id: string;
  readonly displayName: string;
  readonly type: 'SAML2P' | 'OIDC';
  readonly config: IdentityProviderConfig;
}

export const ExternalConnectionStatus = textEnum('Pending', 'Active', 'Inactive', 'Declined');
export type ExternalConnectionStatus = TextOf<typeof ExternalConnectionStatus>;

/** Who of an org may join a connection. */
export const ExternalConnectionGroupsThatCanJoin = textEnum('Everyone', 'SpecificUsers');
export type ExternalConnectionGroupsThatCanJoin = TextOf<typeof ExternalConnectionGroupsThatCanJoin>;

/** Entries in the activity log of a connection. */
export const ExternalConnectionActivityType = textEnum(
  'Initiate',
  'Associate',
  'Accept',
  'Decline',
  'Terminate',
  'SettingsChanged',
  'MembershipChanged',
  'AmendmentApproved',
  'AmendmentRejected',
);
export type ExternalConnectionActivityType = TextOf<typeof ExternalConnectionActivityType>;

/** What one side of a connection proposes to change. */
export const ExternalConnectionAmendmentType = textEnum(
  'ChangeMembershipAmendmentData',
  'ChangeSettingsAmendmentData',
);
export type ExternalConnectionAmendmentType = TextOf<typeof ExternalConnectionAmendmentType>;

/** Two orgs whose people can talk. */
export interface ExternalConnection {
  readonly id: string;
  readonly rowVersion?: string;
  /** The org that invited the other. */
  readonly orgId: string;
  readonly org: Pick<Org, 'id' | 'name' | 'logoUrl' | 'logoVersion' | 'avatarColor'>;
  /** Absent until the invited org has taken up the invitation. */
  readonly externalOrgId?: string;
  readonly externalOrg?: Pick<Org, 'id' | 'name' | 'logoUrl' | 'logoVersion' | 'avatarColor'>;
  readonly recipientEmail: string;
  readonly recipientOrgName: string;
  readonly reasonForConnection?: string;
  readonly createdDateTime?: string;
  readonly connectionStatus: ExternalConnectionStatus;
  readonly initiatedByUserEmail: string;
  readonly initiatedByUser?: Pick<User, 'fullName' | 'email' | 'nickname'>;
  readonly allowDirectMessages: boolean;
  readonly allowFileUploads: boolean;
  readonly allowNicknames: boolean;
  readonly groupsThatCanJoin: ExternalConnectionGroupsThatCanJoin;
}

/** An app of the org. */
export interface Integration {
  readonly id: string;
  readonly rowVersion?: string;
  readonly name: string;
  readonly description?: string;
  readonly icon?: string;
  readonly type: 'OAuthApp' | 'IncomingWebhook' | 'Bot' | 'Giphy';
  readonly status: 'Enabled' | 'Disabled' | 'PendingInstall';
  /** Its fields depend on the type. */
  readonly configuration?: Readonly<Record<string, unknown>>;
  /** The catalog entry it was enabled from; `null` for apps that the org has made itself. */
  readonly catalogEntryId?: string | null;
  readonly slashCommands?: readonly Pick<SlashCommand, 'command' | 'description' | 'usageHint'>[];
  readonly botUser?: {
    readonly userId: string;
    readonly name: string;
    readonly photoUrl?: string;
    readonly avatarColor?: number;
  };
  /** How many people have linked their own account with the app. */
  readonly connectionCount?: number;
  readonly createdByUserId?: string;
  readonly createdAt?: string;
  readonly updatedAt?: string;
}

/** A command that people type in a chat, such as "/deploy". */
export interface SlashCommand {
  /** Includes the slash. */
  readonly command: string;
  readonly description?: string;
  /** What follows the command, such as "[environment]". */
  readonly usageHint?: string;
  /** The client carries some commands out by itself; all others go to an app. */
  readonly handlerType: 'Client' | 'Integration';
  readonly integrationId?: string;
  readonly integrationName?: string;
  readonly integrationIcon?: string;
  readonly integrationAvatarColor?: number;
}

/** A command as somebody has typed it. */
export interface SlashCommandInvocation {
  readonly command: string;
  /** The rest of the line after the command. */
  readonly text: string;
}
