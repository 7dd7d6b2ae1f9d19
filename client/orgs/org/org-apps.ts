import { computed, inject } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';

import { IntegrationsApi } from '@client/core/api/admin/integrations-api';
import { withEntities } from '@client/core/facade/collection-state';
import { Generation } from '@client/core/facade/generation';
import { Loader } from '@client/core/facade/loader';
import { Integration } from '@client/core/records/org-records';

import { OrgsState } from './orgs-state';

/** The apps of the current org: that part of `OrgsFacade`. */
export class OrgApps {
  private readonly api = inject(IntegrationsApi);

  readonly enabled = computed(() =>
    this.state.integrations.entities().filter(({ status }) => status === 'Enabled'),
  );
  readonly hasEnabledOAuthApps = computed(() => this.enabled().some(({ type }) => type === 'OAuthApp'));

  readonly list: Loader<string, readonly Integration[]>;

  constructor(
    private readonly state: SignalState<OrgsState>,
    generation: Generation,
  ) {
    this.list = new Loader(
      {
        read: () => this.api.getIntegrations(),
        write: (apps) =>
          patchState(state, ({ integrations }) => ({ integrations: withEntities(integrations, apps) })),
        held: state.integrations.entities,
        isShown: () => true,
      },
      generation,
    );
  }

  readonly isLoading = computed(() => this.list.status() === 'loading');

  readonly load = (force = false): Promise<void> => (force ? this.list.refresh() : this.list.load());
}
