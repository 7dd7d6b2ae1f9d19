/*
 * Holds the webhooks of apps in one map, keyed by app id, and sends the commands that change them.
 * A loader fills the map. Creating and updating don't touch it: the socket events that follow make
 * the loader read again. Deletions are applied directly by `remove`, from the command and from the
 * event.
 */
import { Service, inject, signal, untracked } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { WebhooksApi } from '@client/core/api/admin/webhooks-api';
import { BaseFacade } from '@client/core/facade/base-facade';
import { Commands } from '@client/core/facade/commands';
import { ServerEvents } from '@client/core/socket/server-events';
import { NewWebhook, Webhook, WebhookChanges } from '@common/protocol/integration-records';

interface WebhooksState {
  /** The webhooks of each app, by the app's id. */
  readonly lists: ReadonlyMap<string, readonly Webhook[]>;
}

/** The addresses at which the apps of the org take messages. */
@Service()
export class WebhooksFacade extends BaseFacade<WebhooksState> {
  private readonly api = inject(WebhooksApi);
  private readonly commands = new Commands(this.generation);

  readonly state = this.initState({ lists: new Map() });
  /** The app whose webhooks are on screen. */
  readonly shownAppId = signal<string | undefined>(undefined);

  private readonly lists = this.loader<string, readonly Webhook[]>({
    read: ([appId = '']) => this.api.getWebhooks(appId),
    // A new map is built so that the signal sees a change. The lists of other apps are carried
    // over.
    write: (webhooks, [appId = '']) =>
      patchState(this.state, ({ lists }) => ({ lists: new Map(lists).set(appId, webhooks) })),
    // `untracked` keeps a reactive caller from depending on which app is shown.
    isShown: (appId) => untracked(this.shownAppId) === appId,
    mostKeys: 1,
  });
  readonly status = this.lists.status;
  readonly loadWebhooks = this.lists.load;

  constructor() {
    super();
    // Events don't say which app they are about, nor everything about the webhook, so the lists are read again.
    const readAgain = () => this.lists.distrust();
    inject(ServerEvents).on({
      WebhookCreated: readAgain,
      WebhookUpdated: readAgain,
      // The webhook's id is enough to find and drop it, so no request is needed.
      WebhookDeleted: ({ webhookId }) => this.remove(webhookId),
    });
  }

  /**
   * Gives an empty array for an app without webhooks and also for one whose list hasn't been
   * loaded.
   */
  webhooksOf(appId: string): readonly Webhook[] {
    return this.state.lists().get(appId) ?? [];
  }

  /** Resolves to the new webhook's id. */
  createWebhook(appId: string, webhook: NewWebhook): Promise<string | undefined> {
    return this.commands.run({
      send: () => this.api.createWebhook(appId, webhook),
      success: 'Webhook created',
      failure: 'Failed to create webhook',
    });
  }

  async updateWebhook(appId: string, webhookId: string, changes: WebhookChanges): Promise<void> {
    await this.commands.run({
      send: () => this.api.updateWebhook(appId, webhookId, changes),
      success: 'Webhook updated',
      failure: 'Failed to update webhook',
    });
  }

  async deleteWebhook(appId: string, webhookId: string): Promise<void> {
    await this.commands.run({
      send: () => this.api.deleteWebhook(appId, webhookId),
      // The list is right as soon as the service agrees. Whichever of this and the socket event
      // comes second finds nothing left to remove.
      done: () => this.remove(webhookId),
      success: 'Webhook deleted',
      failure: 'Failed to delete webhook',
    });
  }

  /**
   * Searches every list, because the event doesn't name the app. With a: [1, 2] and b: [3],
   * removing 3 gives `appIds` ['b'] and leaves b empty. An unknown id changes nothing.
   */
  private remove(webhookId: string): void {
    const appIds = [...this.state.lists()].flatMap(([appId, list]) =>
      list.some(({ id }) => id === webhookId) ? [appId] : [],
    );
    if (appIds.length > 0) {
      this.lists.changed(...appIds);
      patchState(this.state, ({ lists }) => ({
        lists: new Map([...lists].map(([appId, list]) => [appId, list.filter(({ id }) => id !== webhookId)])),
      }));
    }
  }
}
