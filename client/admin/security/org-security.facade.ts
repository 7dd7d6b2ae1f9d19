import { Service, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { OrgSecurityApi } from '@client/core/api/admin/org-security-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { BaseFacade } from '@client/core/facade/base-facade';
import { Command, Commands } from '@client/core/facade/commands';
import { replaceNewest } from '@client/core/http/replace-newest';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { IdentityProvider } from '@common/protocol/org-records';

import { SecurityForm, policyWith } from './security-form';

interface OrgSecurityState {
  readonly identityProviders: readonly IdentityProvider[];
}

/**
 * What admins change about signing in to the org. The policy itself is in `OrgsFacade`, since people's own settings
 * follow it. All changes reject after a failure, which a toast has told.
 */
@Service()
export class OrgSecurityFacade extends BaseFacade<OrgSecurityState> {
  private readonly api = inject(OrgSecurityApi);
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);
  private readonly commands = new Commands(this.generation);

  readonly state = this.initState({ identityProviders: [] });

  private readonly providers = this.loader<string, readonly IdentityProvider[]>({
    read: () => this.api.getIdentityProviders(),
    write: (identityProviders) => patchState(this.state, { identityProviders }),
    failure: 'Failed to load identity providers',
  });
  readonly identityProviders = this.state.identityProviders;
  readonly identityProvidersStatus = this.providers.firstStatus;
  readonly getIdentityProviders = this.providers.refresh;

  /** Lays the changes over the newest policy of the current org, after earlier changes have been saved. */
  async updateSecurityPolicy(changes: Partial<SecurityForm>): Promise<void> {
    const orgId = this.auth.currentOrgId() ?? '';
    await this.commands.run({
      on: ['policy'],
      send: (asSender) =>
        replaceNewest(
          () => asSender(() => this.api.getSecurityPolicy(orgId)),
          (newest) => policyWith(newest, changes),
          (changed) => asSender(() => this.api.updateSecurityPolicy(changed)),
        ),
      done: (policy) => this.orgs.holdSecurityPolicy(orgId, policy),
      success: 'Updated security policy',
      failure: 'Failed to update security policy',
    });
  }

  createIdentityProvider(provider: IdentityProvider): Promise<void> {
    return this.change({
      send: () => this.api.createIdentityProvider(provider),
      success: 'Created identity provider',
      failure: 'Failed to create identity provider',
    });
  }

  updateIdentityProvider(provider: IdentityProvider): Promise<void> {
    return this.change({
      send: () => this.api.updateIdentityProvider(provider),
      success: 'Updated identity provider',
      failure: 'Failed to update identity provider',
    });
  }

  deleteIdentityProvider(id: string): Promise<void> {
    return this.change({
      send: () => this.api.deleteIdentityProvider(id),
      success: 'Deleted identity provider',
      failure: 'Failed to delete identity provider',
    });
  }

  /** The change has been made, so it counts even if the list can't be read again. */
  private async change(command: Command): Promise<void> {
    await this.commands.run(command);
    await this.providers.refresh();
  }
}
