/*
 * Covers the life of an app in the current org: finding it in the catalog, creating, installing
 * and changing it, and linking a person's outside account to it. Five creation methods post to the
 * same address and differ in the body they send and the answer they expect. Later calls need the
 * id of the app. No state is kept between calls, so lists read earlier don't follow a change.
 */
import { Service } from '@angular/core';

import {
  BotConfiguration,
  CreatedIntegration,
  IntegrationCatalogEntry,
  IntegrationChanges,
  IntegrationConnections,
  IntegrationCredentials,
  IntegrationInstallation,
  NewCustomIntegration,
} from '@common/protocol/integration-records';
import { Integration } from '@common/protocol/org-records';

import { AdminApi } from '../admin-api';
import { path } from '../path';

/** The REST client of the apps of the current org, with their bots and the catalog. */
@Service()
export class IntegrationsApi extends AdminApi {
  getIntegrationCatalog(): Promise<IntegrationCatalogEntry[]> {
    return this.get('v1/orgs/[org]/integrations/catalog');
  }

  /**
   * The id of a catalog entry, not of an app: this is what the creation methods take as
   * catalogEntryId, while the other methods here want the app's own id.
   */
  getIntegrationCatalogEntry(entryId: string): Promise<IntegrationCatalogEntry> {
    return this.get(path`v1/orgs/[org]/integrations/catalog/${entryId}`);
  }

  getIntegrations(): Promise<Integration[]> {
    return this.get('v1/orgs/[org]/integrations');
  }

  getIntegration(id: string): Promise<Integration> {
    return this.get(path`v1/orgs/[org]/integrations/${id}`);
  }

  /**
   * Asks for the location of the new app, so the result is a string or undefined.
   * createWebhookIntegration sends the same body but reads the answer's body instead.
   */
  createIntegration(catalogEntryId: string): Promise<string | undefined> {
    return this.post('v1/orgs/[org]/integrations', { catalogEntryId }, { returnLocationHeader: true });
  }

  createWebhookIntegration(catalogEntryId: string): Promise<CreatedIntegration> {
    return this.post('v1/orgs/[org]/integrations', { catalogEntryId });
  }

  /** The app works once somebody has followed the address that installs it. */
  createOAuthAppIntegration(catalogEntryId: string): Promise<IntegrationInstallation> {
    // Sends the same request as createWebhookIntegration; just the declared type of the answer
    // differs, so choosing the wrong method shows up when the fields are read, not at compile
    // time.
    return this.post('v1/orgs/[org]/integrations', { catalogEntryId });
  }

  createCustomIntegration(integration: NewCustomIntegration): Promise<CreatedIntegration> {
    return this.post('v1/orgs/[org]/integrations', integration);
  }

  /**
   * The type is fixed to Bot here, so callers give just the name and the configuration.
   */
  createBotIntegration(name: string, configuration: BotConfiguration): Promise<CreatedIntegration> {
    return this.post('v1/orgs/[org]/integrations', { type: 'Bot', name, configuration });
  }

  /** Takes only what changes; a configuration is replaced as a whole. */
  updateIntegration(id: string, changes: IntegrationChanges): Promise<unknown> {
    // Although this is a PUT, the body is a set of changes. Send a configuration complete, or the
    // parts left out are gone.
    return this.put(path`v1/orgs/[org]/integrations/${id}`, changes);
  }

  deleteIntegration(id: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/integrations/${id}`);
  }

  installIntegration(id: string): Promise<Pick<IntegrationInstallation, 'installUrl'>> {
    return this.post(path`v1/orgs/[org]/integrations/${id}/install`, {});
  }

  /**
   * The answer carries the new credentials, so a caller must take them from this result.
   */
  regenerateToken(id: string): Promise<IntegrationCredentials> {
    return this.post(path`v1/orgs/[org]/integrations/${id}/token/regenerate`, {});
  }

  uploadBotUserPhoto(id: string, imageData: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/integrations/${id}/botUser/photo`, { imageData });
  }

  removeBotUserPhoto(id: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/integrations/${id}/botUser/photo`);
  }

  /** Answers with the page on which the person grants access to their account outside. */
  connectIntegration(id: string): Promise<{ readonly connectUrl: string }> {
    return this.post(path`v1/orgs/[org]/integrations/${id}/connect`, {});
  }

  /**
   * Needs two ids: the app's and that of one connection to it, not the id of a person.
   */
  disconnectIntegration(id: string, connectionId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/integrations/${id}/connections/${connectionId}`);
  }

  /**
   * The me segment stands for the signed-in person, so no user id is passed.
   */
  getMyIntegrationConnections(): Promise<IntegrationConnections[]> {
    return this.get('v1/orgs/[org]/me/integrationConnections');
  }
}
