import { requirePermission } from '../accounts/rights';
import { Endpoints } from '../core/endpoints';
import { identityProvidersOf } from './identity-providers';
import { securityPolicyIn } from './org-fields';
import { securityPolicyOf, setSecurityPolicy } from './orgs';

/** How people may sign in to an org. */
export function securityRoutes(on: Endpoints): void {
  on.get('/securityPolicy', ({ context, caller }) => securityPolicyOf(context, caller.orgId));
  on.put('/securityPolicy', ({ context, caller, body, publish }) => {
    requirePermission(context, caller, 'halvio.organization|update');
    setSecurityPolicy(context, caller.orgId, securityPolicyIn(body, securityPolicyOf(context, caller.orgId)));
    publish({ orgId: caller.orgId }, { type: 'OrgSecurityPolicyUpdated' });
  });
  on.get('/identityProviders', ({ context, caller }) => identityProvidersOf(context.db, caller.orgId));
}
