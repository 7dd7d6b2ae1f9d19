import { computed, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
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
import { IntegrationSocketMessage } from '@common/protocol/integration-records';
import { Integration } from '@common/protocol/org-records';

import { withAppEvent } from './app-updates';
import './org-bus-events';
import { OrgsState } from './orgs-state';

/** The apps of the current org: that part of `OrgsFacade`. */
export class OrgApps {
  private readonly api = inject(IntegrationsApi);
  private readonly bus = inject(ServiceBus);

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
        write: (app) => this.change((held) => withMerged(held, [app])),
        held: (id) => state.integrations.entityMap().get(id),
        mostKeys: 1,
      },
      generation,
    );
    this.bus
      .on('MessageReceived')
      .pipe(takeUntilDestroyed())
      .subscribe((message) => this.onMessage(message as IntegrationSocketMessage));
  }

  readonly isLoading = computed(() => this.list.status() === 'loading');

  readonly load = (force = false): Promise<void> => (force ? this.list.refresh() : this.list.load());

  /** Reads one app again. Rejects after a failure, which leaves the app as it was. */
  readonly refresh = async (id: string): Promise<void> => {
    await this.single.refresh(id);
    if (this.single.status(id) === 'failed') {
      throw this.single.errorOf(id);
    }
  };

  /** Marks an app as one that somebody is installing, until the service tells how that ended. */
  readonly markPending = (id: string): void =>
    this.change((apps) => withReplaced(apps, id, (app) => ({ ...app, status: 'PendingInstall' })));

  private onMessage(message: IntegrationSocketMessage): void {
    if (!message.type.startsWith('Integration')) {
      return;
    }
    const before = this.state.integrations();
    this.change((apps) => withAppEvent(apps, message, new Date().toISOString()));
    const isNew = message.type === 'IntegrationCreated';
    if (isNew && !message.catalogEntryId) {
      void this.single.refresh(message.integrationId);
    }
    if (isNew || before !== this.state.integrations()) {
      this.bus.publish('IntegrationChanged');
    }
  }

  private change(how: (apps: CollectionState<Integration>) => CollectionState<Integration>): void {
    patchState(this.state, ({ integrations }) => ({ integrations: how(integrations) }));
  }
}
