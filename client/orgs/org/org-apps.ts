import { computed, inject } from '@angular/core';
import { SignalState } from '@ngrx/signals';

import { Generation } from '@client/core/facade/generation';
import { Integration } from '@client/core/records/org-records';

import { IntegrationsApi } from './integrations-api';
import { OrgsState } from './orgs-state';
import { WholeList } from './whole-list';

/** The apps of the current org: that part of `OrgsFacade`. */
export class OrgApps {
  private readonly api = inject(IntegrationsApi);

  readonly enabled = computed(() =>
    this.state.integrations.entities().filter(({ status }) => status === 'Enabled'),
  );
  readonly hasEnabledOAuthApps = computed(() => this.enabled().some(({ type }) => type === 'OAuthApp'));

  private readonly records: WholeList<'integrations', Integration>;
  private hasLoaded = false;

  constructor(
    private readonly state: SignalState<OrgsState>,
    private readonly generation: Generation,
  ) {
    this.records = new WholeList<'integrations', Integration>(state, 'integrations');
  }

  readonly load = async (force = false): Promise<void> => {
    if (this.hasLoaded && !force) {
      return;
    }
    const belongs = this.generation.ofRead();
    await this.records.load(this.api.getIntegrations());
    this.hasLoaded ||= belongs();
  };

  distrust(): void {
    this.records.distrust();
    this.forget();
  }

  forget(): void {
    this.hasLoaded = false;
  }
}
