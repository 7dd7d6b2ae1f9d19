import { Service, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { IntegrationsApi } from '@client/core/api/admin/integrations-api';
import { BaseFacade } from '@client/core/facade/base-facade';
import { Commands } from '@client/core/facade/commands';
import { Feedback } from '@client/core/feedback/feedback';
import { isConflict, isHttpErrorResponse, isSlashCommandConflict } from '@client/core/http/http-errors';
import { LoggerService } from '@client/core/logging/logger.service';
import { ServerEvents } from '@client/core/socket/server-events';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import {
  BotConfiguration,
  CreatedIntegration,
  IntegrationCatalogEntry,
  IntegrationChanges,
  IntegrationCredentials,
  IntegrationInstallation,
  NewCustomIntegration,
} from '@common/protocol/integration-records';
import { getBotConfiguration } from '@common/protocol/record-questions';

import { conflictText } from './slash-command-conflict';

interface AppsState {
  readonly catalog: readonly IntegrationCatalogEntry[];
}

/** What admins do with the apps of the org. The apps themselves are in `OrgsFacade`, since chats show them too. */
@Service()
export class AppsFacade extends BaseFacade<AppsState> {
  private readonly api = inject(IntegrationsApi);
  private readonly orgs = inject(OrgsFacade);
  private readonly feedback = inject(Feedback);
  private readonly commands = new Commands(this.generation);
  private readonly logger = inject(LoggerService);

  readonly state = this.initState({ catalog: [] });
  /** The apps that are getting new credentials. */
  private readonly renewing = new Set<string>();

  private readonly catalog = this.loader<string, readonly IntegrationCatalogEntry[]>({
    read: () => this.api.getIntegrationCatalog(),
    write: (catalog) => patchState(this.state, { catalog }),
  });
  readonly integrationCatalog = this.state.catalog;
  readonly catalogStatus = this.catalog.status;
  /** Reads the catalog again. What is held stays on screen meanwhile. */
  readonly loadIntegrationCatalog = this.catalog.refresh;

  constructor() {
    super();
    inject(ServerEvents).on({
      IntegrationCreated: ({ catalogEntryId }) => this.markEntry(catalogEntryId, true),
      IntegrationDeleted: ({ catalogEntryId }) => this.markEntry(catalogEntryId, false),
    });
  }

  enableIntegration(catalogEntryId: string): Promise<string | undefined> {
    return this.enable(() => this.api.createIntegration(catalogEntryId));
  }

  enableWebhookIntegration(catalogEntryId: string): Promise<CreatedIntegration> {
    return this.enable(() => this.api.createWebhookIntegration(catalogEntryId));
  }

  enableOAuthAppIntegration(catalogEntryId: string): Promise<IntegrationInstallation> {
    return this.enable(() => this.api.createOAuthAppIntegration(catalogEntryId));
  }

  /** Gives the credentials of the new app, which can't be read again. */
  async createCustomIntegration(integration: NewCustomIntegration): Promise<CreatedIntegration> {
    const created = await this.commands.run({
      send: () => this.api.createCustomIntegration(integration),
      failure: 'Failed to create application',
    });
    await this.readBack(created);
    return created;
  }

  /** Creates a bot. The form shows wrong fields and taken commands itself. */
  async createBotIntegration(
    name: string,
    configuration: Omit<BotConfiguration, 'type'>,
  ): Promise<CreatedIntegration> {
    const created = await this.commands.run({
      send: () => this.api.createBotIntegration(name, { ...configuration, type: 'Bot' }),
      failure: 'Failed to create bot',
      explain: leftToForm,
    });
    await this.readBack(created);
    return created;
  }

  async updateIntegration(id: string, changes: IntegrationChanges): Promise<void> {
    await this.commands.run({
      send: () => this.api.updateIntegration(id, changes),
      success: 'Updated integration',
      failure: 'Failed to update integration',
      explain: (error) => (isSlashCommandConflict(error) ? conflictText(error) : undefined),
    });
  }

  async deleteIntegration(id: string): Promise<void> {
    await this.commands.run({
      send: () => this.api.deleteIntegration(id),
      failure: 'Failed to remove app',
    });
  }

  /** Gives the address at which the admin installs the app. */
  async installIntegration(id: string): Promise<string> {
    const { installUrl } = await this.commands.run({
      send: () => this.api.installIntegration(id),
      done: () => this.orgs.markIntegrationPending(id),
      failure: 'Failed to start app installation',
    });
    return installUrl;
  }

  /** Gives nothing while an earlier request is under way: one of the two tokens would be dead on arrival. */
  async regenerateToken(id: string): Promise<IntegrationCredentials | undefined> {
    if (this.renewing.has(id)) {
      return undefined;
    }
    this.renewing.add(id);
    try {
      return await this.commands.run({
        send: () => this.api.regenerateToken(id),
        failure: 'Failed to regenerate credentials',
      });
    } finally {
      this.renewing.delete(id);
    }
  }

  /**
   * Changes a part of a bot's newest configuration, and keeps the rest. The form shows wrong fields and taken commands
   * itself.
   */
  async updateBotConfig(
    id: string,
    change: (current: BotConfiguration) => Partial<BotConfiguration>,
  ): Promise<void> {
    const app = await this.api.getIntegration(id).catch(() => this.orgs.integrationsMap().get(id));
    const current: BotConfiguration = (app && getBotConfiguration(app)) ?? { type: 'Bot' };
    const configuration: BotConfiguration = { ...current, ...change(current), type: 'Bot' };
    if (!configuration.botEndpointUrl) {
      const reason = 'The current bot configuration could not be loaded. Try again.';
      this.feedback.showError('Failed to update bot', reason);
      throw new Error(`The bot ${id} has no known endpoint.`);
    }
    await this.commands.run({
      send: () => this.api.updateIntegration(id, { configuration }),
      failure: 'Failed to update bot',
      explain: leftToForm,
    });
    await this.reread(id);
  }

  async updateBotUser(id: string, botUser: NonNullable<IntegrationChanges['botUser']>): Promise<void> {
    await this.commands.run({
      send: () => this.api.updateIntegration(id, { botUser }),
      success: 'Updated bot user',
      failure: 'Failed to update bot user',
    });
    await this.reread(id);
  }

  async uploadBotUserPhoto(id: string, imageData: string): Promise<void> {
    await this.commands.run({
      send: () => this.api.uploadBotUserPhoto(id, imageData),
      failure: 'Failed to upload bot user photo',
    });
    await this.reread(id);
  }

  async removeBotUserPhoto(id: string): Promise<void> {
    await this.commands.run({
      send: () => this.api.removeBotUserPhoto(id),
      failure: 'Failed to remove bot user photo',
    });
    await this.reread(id);
  }

  private enable<T>(send: () => Promise<T>): Promise<T> {
    return this.commands.run({
      send,
      failure: (error) =>
        isConflict(error)
          ? 'Cannot enable app: one of its slash commands conflicts with an app already in use'
          : 'Failed to enable app',
    });
  }

  /** Reads the new app for its page. If that fails, its credentials are just as good. */
  private readBack({ integrationId }: CreatedIntegration): Promise<void> {
    return this.reread(integrationId, 'Post-create bot integration refetch failed');
  }

  /**
   * Reads a changed app again. A failure here isn't shown: the change has been made, and the socket brings the app as
   * well.
   */
  private async reread(id: string, failure = 'Reading the changed app again failed'): Promise<void> {
    try {
      await this.orgs.refreshIntegration(id);
    } catch (error) {
      this.logger.error(`[AppsFacade] ${failure}`, error);
    }
  }

  private markEntry(entryId: string | null | undefined, isEnabledForOrg: boolean): void {
    if (entryId) {
      patchState(this.state, ({ catalog }) => ({
        catalog: catalog.map((entry) => (entry.id === entryId ? { ...entry, isEnabledForOrg } : entry)),
      }));
      this.catalog.changed();
    }
  }
}

/** Tells nothing of failures that forms show themselves: wrong fields and taken names. */
const leftToForm = (error: unknown): string | undefined =>
  isHttpErrorResponse(error) && (error.status === 400 || error.status === 409) ? '' : undefined;
