import { requirePermission } from '../accounts/rights';
import { Endpoints } from '../core/endpoints';
import { identityProvidersOf } from './identity-providers';
import { securityPolicyIn } from './org-fields';
import { securityPolicyOf, setSecurityPolicy } from './orgs';

/** How people may sign in to an org. */
export function securityRoutes(on: Endpoints): void {
  // The org in the address may be the caller's own one while they visit another.
  on.get('/securityPolicy', ({ context, params }) =>
    securityPolicyOf(context, (params as { readonly orgId: string }).orgId),
  );
  on.put('/securityPolicy', ({ context, caller, body, publish }) => {
    requirePermission(context, caller, 'halvio.organization|update');
    setSecurityPolicy(context, caller.orgId, securityPolicyIn(body, securityPolicyOf(context, caller.orgId)));
    publish({ orgId: caller.orgId }, { type: 'OrgSecurityPolicyUpdated' });
  });
  on.get('/identityProviders', ({ context, caller }) => identityProvidersOf(context.db, caller.orgId));
}
