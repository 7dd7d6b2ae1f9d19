import { Service, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { OrgSecurityApi } from '@client/core/api/admin/org-security-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { BaseFacade } from '@client/core/facade/base-facade';
import { Feedback } from '@client/core/feedback/feedback';
import { Senders } from '@client/core/http/senders';
import { IdentityProvider, SecurityPolicy } from '@client/core/records/org-records';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';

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
  private readonly feedback = inject(Feedback);
  private readonly senders = inject(Senders);

  readonly state = this.initState({ identityProviders: [] });

  private readonly providers = this.loader<string, readonly IdentityProvider[]>({
    read: () => this.api.getIdentityProviders(),
    write: (identityProviders) => patchState(this.state, { identityProviders }),
    failure: 'Failed to load identity providers',
  });
  readonly identityProviders = this.state.identityProviders;
  readonly identityProvidersStatus = this.providers.firstStatus;
  readonly getIdentityProviders = this.providers.refresh;

  private last: Promise<unknown> = Promise.resolve();

  override initData(): void {
    // The page asks for what it shows.
  }

  /** Lays the changes over the newest policy of the current org, after earlier changes have been saved. */
  updateSecurityPolicy(changes: Partial<SecurityPolicy>): Promise<void> {
    const orgId = this.auth.currentOrgId() ?? '';
    const asSender = this.senders.fixed();
    const belongs = this.generation.ofCommand();
    const send = async () => {
      const policy = { ...(await asSender(() => this.orgs.newestSecurityPolicy(orgId))), ...changes };
      await asSender(() => this.api.updateSecurityPolicy(policy));
      if (belongs()) {
        this.orgs.holdSecurityPolicy(orgId, policy);
      }
    };
    const saved = this.told(
      this.last.then(send),
      'Updated security policy',
      'Failed to update security policy',
    );
    this.last = saved.catch(() => undefined);
    return saved;
  }

  createIdentityProvider(provider: IdentityProvider): Promise<void> {
    return this.change(
      () => this.api.createIdentityProvider(provider),
      'Created identity provider',
      'Failed to create identity provider',
    );
  }

  updateIdentityProvider(provider: IdentityProvider): Promise<void> {
    return this.change(
      () => this.api.updateIdentityProvider(provider),
      'Updated identity provider',
      'Failed to update identity provider',
    );
  }

  deleteIdentityProvider(id: string): Promise<void> {
    return this.change(
      () => this.api.deleteIdentityProvider(id),
      'Deleted identity provider',
      'Failed to delete identity provider',
    );
  }

  private change(request: () => Promise<unknown>, success: string, failure: string): Promise<void> {
    return this.told(request(), success, failure, () => this.providers.refresh());
  }

  private async told(
    request: Promise<unknown>,
    success: string,
    failure: string,
    after?: () => Promise<void>,
  ): Promise<void> {
    try {
      await request;
    } catch (error) {
      this.feedback.showError(failure, error);
      throw error;
    }
    // The change has been made, so it counts even if the list can't be read again.
    await after?.();
    this.feedback.showSuccess(success);
  }
}
