import { inject, untracked } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { Generation } from '@client/core/facade/generation';
import { Loader } from '@client/core/facade/loader';
import { importAgain } from '@client/core/utils/async/import-again';
import { onDemand } from '@client/core/utils/async/on-demand';
import { SecurityPolicy } from '@common/protocol/org-records';

import { OrgsState } from './orgs-state';

/** How people sign in, by org: in their own settings that is their home org, in its administration the current one. */
export class SecurityPolicies {
  private readonly api = onDemand(() =>
    importAgain(() => import('@client/core/api/admin/org-security-api')).then((m) => m.OrgSecurityApi),
  );
  private readonly currentOrgId = inject(AuthFacade).currentOrgId;
  private readonly loader: Loader<string, SecurityPolicy>;

  constructor(
    private readonly state: SignalState<OrgsState>,
    generation: Generation,
  ) {
    this.loader = new Loader(
      {
        read: ([orgId]) => this.api.getSecurityPolicy(orgId),
        write: (policy, [orgId = '']) => this.hold(orgId, policy),
        failure: 'Failed to load security policy',
        held: (orgId) => state.securityPolicies().get(orgId),
        mostKeys: 1,
      },
      generation,
    );
  }

  /** Reads the policy of an org again. Rejects after a failure, which a toast has told. */
  readonly get = async (orgId = this.currentOrgId() ?? ''): Promise<void> => {
    await this.loader.refresh(orgId);
    if (this.loader.status(orgId) === 'failed') {
      throw this.loader.errorOf(orgId);
    }
  };

  /** Keeps a policy that the service has accepted. */
  readonly hold = (orgId: string, policy: SecurityPolicy): void =>
    patchState(this.state, ({ securityPolicies }) => ({
      securityPolicies: new Map(securityPolicies).set(orgId, policy),
    }));

  /** Somebody has changed the policy of the current org. It is read again if anybody has asked for it. */
  onChange(): void {
    const orgId = untracked(this.currentOrgId) ?? '';
    if (untracked(() => this.loader.status(orgId)) !== 'not asked') {
      void this.loader.refresh(orgId);
    }
  }
}
