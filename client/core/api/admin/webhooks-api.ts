/*
 * Manages the webhooks of one app in the current org, with one stateless request per method. Paths
 * name the app first and then the webhook, so a webhook id alone is not enough to reach one.
 */
import { Service } from '@angular/core';

import { NewWebhook, Webhook, WebhookChanges } from '@common/protocol/integration-records';

import { AdminApi } from '../admin-api';
import { path } from '../path';

/** The REST client of the addresses at which an app takes messages. */
@Service()
export class WebhooksApi extends AdminApi {
  getWebhooks(integrationId: string): Promise<Webhook[]> {
    return this.get(path`v1/orgs/[org]/integrations/${integrationId}/webhooks`);
  }

  getWebhook(integrationId: string, webhookId: string): Promise<Webhook> {
    return this.get(path`v1/orgs/[org]/integrations/${integrationId}/webhooks/${webhookId}`);
  }

  /**
   * Resolves to a string or undefined, not to the new webhook; use getWebhook or getWebhooks to
   * read the record.
   */
  createWebhook(integrationId: string, webhook: NewWebhook): Promise<string | undefined> {
    return this.post(path`v1/orgs/[org]/integrations/${integrationId}/webhooks`, webhook, {
      returnLocationHeader: true,
    });
  }

  /**
   * Both ids are strings, so swapping them compiles but addresses something else.
   */
  updateWebhook(integrationId: string, webhookId: string, changes: WebhookChanges): Promise<unknown> {
    return this.put(path`v1/orgs/[org]/integrations/${integrationId}/webhooks/${webhookId}`, changes);
  }

  deleteWebhook(integrationId: string, webhookId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/integrations/${integrationId}/webhooks/${webhookId}`);
  }
}
