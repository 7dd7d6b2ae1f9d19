/*
 * Keeps the apps of the current org in the `integrations` part of the shared orgs state and reads
 * them from the service. One loader replaces the whole list, a second one merges a single app into
 * it, and socket events change it in between. These writes all go through `change`, so the signals
 * here follow the state and hold no copy. An instance must be made in an injection context, since
 * its fields and its constructor call `inject`.
 */
import { computed, inject } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';

import { IntegrationsApi } from '@client/core/api/admin/integrations-api';
import { ServiceBus } from '@client/core/bus/service-bus';
import {
  CollectionState,
  withEntities,
  withMerged,
  withReplaced,
} from '@client/core/facade/collection-state';
import { Generation } from '@client/core/facade/generation';
import { Loader } from '@client/core/facade/loader';
import { ServerEvents } from '@client/core/socket/server-events';
import { IntegrationSocketMessage } from '@common/protocol/integration-records';
import { Integration } from '@common/protocol/org-records';

import { withAppEvent } from './app-updates';
import './org-bus-events';
import { OrgsState } from './orgs-state';

/** The apps of the current org: that part of `OrgsFacade`. */
export class OrgApps {
  private readonly api = inject(IntegrationsApi);
  private readonly bus = inject(ServiceBus);

  /**
   * The state is read when the signal is, not when the field is set up, so the constructor has
   * assigned `state` by then.
   */
  readonly enabled = computed(() =>
    this.state.integrations.entities().filter(({ status }) => status === 'Enabled'),
  );
  readonly hasEnabledOAuthApps = computed(() => this.enabled().some(({ type }) => type === 'OAuthApp'));

  readonly list: Loader<string, readonly Integration[]>;
  private readonly single: Loader<string, Integration>;

  constructor(
    private readonly state: SignalState<OrgsState>,
    generation: Generation,
  ) {
    this.list = new Loader(
      {
        read: () => this.api.getIntegrations(),
        write: (apps) => this.change((held) => withEntities(held, apps)),
        held: state.integrations.entities,
        isShown: () => true,
      },
      generation,
    );
    this.single = new Loader(
      {
        read: ([id = '']) => this.api.getIntegration(id),
        // Merges a list of one, so the other apps stay.
        write: (app) => this.change((held) => withMerged(held, [app])),
        held: (id) => state.integrations.entityMap().get(id),
        mostKeys: 1,
      },
      generation,
    );
    const follow = (event: IntegrationSocketMessage) => this.follow(event);
    inject(ServerEvents).on({
      IntegrationCreated: follow,
      IntegrationUpdated: follow,
      IntegrationDeleted: follow,
      IntegrationBotUserPhotoUpdated: follow,
      IntegrationBotUserPhotoDeleted: follow,
    });
  }

  readonly isLoading = computed(() => this.list.status() === 'loading');

  readonly load = (force = false): Promise<void> => (force ? this.list.refresh() : this.list.load());

  /** Reads one app again. Rejects after a failure, which leaves the app as it was. */
  readonly refresh = async (id: string): Promise<void> => {
    // The outcome is taken from the loader's status for this id, and a failure is thrown on for
    // the caller to handle.
    await this.single.refresh(id);
    if (this.single.status(id) === 'failed') {
      throw this.single.errorOf(id);
    }
  };

  /** Marks an app as one that somebody is installing, until the service tells how that ended. */
  readonly markPending = (id: string): void =>
    this.change((apps) => withReplaced(apps, id, (app) => ({ ...app, status: 'PendingInstall' })));

  private follow(event: IntegrationSocketMessage): void {
    // Kept to be compared by reference: an event that puts no new collection into the state is not
    // announced, unless it is a creation.
    const before = this.state.integrations();
    this.change((apps) => withAppEvent(apps, event, new Date().toISOString()));
    const isNew = event.type === 'IntegrationCreated';
    // A new app without a catalog entry is read from the service. Nobody waits for that, so
    // `IntegrationChanged` goes out before the answer has arrived.
    if (isNew && !event.catalogEntryId) {
      void this.single.refresh(event.integrationId);
    }
    if (isNew || before !== this.state.integrations()) {
      this.bus.publish('IntegrationChanged');
    }
  }

  private change(how: (apps: CollectionState<Integration>) => CollectionState<Integration>): void {
    patchState(this.state, ({ integrations }) => ({ integrations: how(integrations) }));
  }
}
