import { Integration, SlashCommand } from './org-records';

/** An app that the service offers to every org. */
export interface IntegrationCatalogEntry {
  readonly id: string;
  readonly name: string;
  readonly description?: string;
  /** Key of a brand icon. */
  readonly icon?: string;
  readonly type: Integration['type'];
  readonly isEnabledForOrg: boolean;
}

/** The configuration of a bot. Fields that have no name here go back as they came. */
export interface BotConfiguration {
  readonly type: 'Bot';
  /** Where the service sends commands and mentions. */
  readonly botEndpointUrl?: string;
  readonly slashCommands?: readonly SlashCommand[];
  readonly [field: string]: unknown;
}

/** How the outside reaches the service as an app. Given once and kept by nobody but the admin. */
export interface IntegrationCredentials {
  readonly token: string;
  /** Only for bots: proves that a request comes from the service. */
  readonly signingSecret?: string;
}

export interface CreatedIntegration extends IntegrationCredentials {
  readonly integrationId: string;
}

/** An app that an admin has yet to install on its own page. */
export interface IntegrationInstallation {
  readonly integrationId: string;
  readonly installUrl: string;
}

export interface NewCustomIntegration {
  readonly type: 'IncomingWebhook';
  readonly name: string;
  readonly description?: string;
}

/** What can be changed of an app; each request names only one of them. */
export interface IntegrationChanges {
  readonly status?: 'Enabled' | 'Disabled';
  readonly configuration?: Readonly<Record<string, unknown>>;
  readonly botUser?: Partial<Pick<NonNullable<Integration['botUser']>, 'name' | 'avatarColor'>>;
}

/** An address to which an outside system posts, and the chat where that shows. */
export interface Webhook {
  readonly id: string;
  readonly name: string;
  readonly description?: string;
  readonly targetType: 'Channel';
  readonly targetId: string;
  readonly action: 'PostMessage';
  readonly status: 'Enabled' | 'Disabled';
  readonly createdAt?: string;
  readonly updatedAt?: string;
}

export type NewWebhook = Pick<Webhook, 'name' | 'description' | 'targetType' | 'targetId' | 'action'>;
export type WebhookChanges = Partial<
  Pick<Webhook, 'name' | 'description' | 'targetType' | 'targetId' | 'status'>
>;

/** One of the person's own accounts outside, linked to an app. */
export interface IntegrationConnection {
  readonly connectionId: string;
  readonly status: string;
  readonly externalAccountLabel?: string;
  readonly connectedAt: string;
}

/** An app that people can link with their own account, and the person's links to it. */
export interface IntegrationConnections {
  readonly integrationId: string;
  readonly name: string;
  readonly description?: string;
  readonly icon?: string;
  readonly connections: readonly IntegrationConnection[];
}

/** What each socket message about apps carries beside its type. */
interface IntegrationSocketFields {
  IntegrationCreated: Pick<
    Integration,
    'name' | 'icon' | 'status' | 'configuration' | 'catalogEntryId' | 'slashCommands'
  > & { readonly integrationId: string; readonly integrationType: Integration['type'] };
  IntegrationUpdated: Partial<
    Pick<Integration, 'name' | 'icon' | 'status' | 'configuration' | 'slashCommands' | 'botUser'>
  > & { readonly integrationId: string; readonly integrationType?: Integration['type'] };
  IntegrationDeleted: { readonly integrationId: string; readonly catalogEntryId?: string | null };
  IntegrationBotUserPhotoUpdated: { readonly integrationId: string; readonly photoUrl: string };
  IntegrationBotUserPhotoDeleted: { readonly integrationId: string };
  /** One of the person's own links has come or gone. */
  IntegrationConnectionChanged: { readonly integrationId: string };
  WebhookCreated: WebhookFields;
  WebhookUpdated: WebhookFields;
  WebhookDeleted: { readonly webhookId: string };
}

type WebhookFields = Pick<Webhook, 'name' | 'targetType' | 'targetId' | 'action' | 'status'> & {
  readonly webhookId: string;
};

export type IntegrationSocketMessage = {
  [Type in keyof IntegrationSocketFields]: { readonly type: Type } & IntegrationSocketFields[Type];
}[keyof IntegrationSocketFields];

export type IntegrationMessage<Type extends keyof IntegrationSocketFields> = IntegrationSocketFields[Type];
