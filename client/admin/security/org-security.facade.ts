import { Service, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { OrgSecurityApi } from '@client/core/api/admin/org-security-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { BaseFacade } from '@client/core/facade/base-facade';
import { Feedback } from '@client/core/feedback/feedback';
import { Toasts, withToasts } from '@client/core/feedback/with-toasts';
import { replaceNewest } from '@client/core/http/replace-newest';
import { Senders } from '@client/core/http/senders';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { IdentityProvider, SecurityPolicy } from '@common/protocol/org-records';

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
      const policy = await replaceNewest(
        () => asSender(() => this.api.getSecurityPolicy(orgId)),
        (newest) => ({ ...newest, ...changes }),
        (changed) => asSender(() => this.api.updateSecurityPolicy(changed)),
      );
      if (belongs()) {
        this.orgs.holdSecurityPolicy(orgId, policy);
      }
    };
    const toasts = { success: 'Updated security policy', failure: 'Failed to update security policy' };
    const saved = withToasts(this.feedback, toasts, () => this.last.then(send));
    this.last = saved.catch(() => undefined);
    return saved;
  }

  createIdentityProvider(provider: IdentityProvider): Promise<void> {
    const toasts = { success: 'Created identity provider', failure: 'Failed to create identity provider' };
    return this.change(toasts, () => this.api.createIdentityProvider(provider));
  }

  updateIdentityProvider(provider: IdentityProvider): Promise<void> {
    const toasts = { success: 'Updated identity provider', failure: 'Failed to update identity provider' };
    return this.change(toasts, () => this.api.updateIdentityProvider(provider));
  }

  deleteIdentityProvider(id: string): Promise<void> {
    const toasts = { success: 'Deleted identity provider', failure: 'Failed to delete identity provider' };
    return this.change(toasts, () => this.api.deleteIdentityProvider(id));
  }

  /** The change has been made, so it counts even if the list can't be read again. */
  private async change(toasts: Toasts, request: () => Promise<unknown>): Promise<void> {
    await withToasts(this.feedback, toasts, request);
    await this.providers.refresh();
  }
}
