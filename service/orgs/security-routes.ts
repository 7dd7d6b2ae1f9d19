import type { IdentityProvider, SecurityPolicy } from '@common/protocol/org-records';

import { authMethods } from '../accounts/auth-records';
import { requirePermission } from '../accounts/rights';
import { forgetProvider, liveSession } from '../accounts/sessions/sessions';
import { Call, Endpoints } from '../core/endpoints';
import { requireVersion, tellVersion } from '../core/http';
import { found, wrongField } from '../core/http-error';
import {
  addIdentityProvider,
  changeIdentityProvider,
  identityProvider,
  identityProviderIn,
  identityProvidersOf,
} from './identity-providers';
import { securityPolicyIn } from './org-fields';
import { orgById, securityPolicyOf, setSecurityPolicy } from './orgs';

/** How people may sign in to an org. */
export function securityRoutes(on: Endpoints): void {
  // The org in the address may be the caller's own one while they visit another.
  on.get('/securityPolicy', ({ context, params, reply }) => {
    const { orgId } = params as { readonly orgId: string };
    tellVersion(reply, orgById(context, orgId).rowVersion);
    return securityPolicyOf(context, orgId);
  });
  on.put('/securityPolicy', (call) => {
    const { context, caller, body, publish, reply } = call;
    requireAdmin(call);
    requireVersion(reply, orgById(context, caller.orgId).rowVersion);
    const policy = securityPolicyIn(body);
    requireWayIn(call, policy, identityProvidersOf(context, caller.orgId));
    setSecurityPolicy(context, caller.orgId, policy);
    tellVersion(reply, orgById(context, caller.orgId).rowVersion);
    publish({ orgId: caller.orgId }, { type: 'OrgSecurityPolicyUpdated' });
  });

  on.get('/identityProviders', (call) => {
    requireAdmin(call);
    return identityProvidersOf(call.context, call.caller.orgId);
  });
  on.get('/identityProviders/:providerId', (call) => {
    requireAdmin(call);
    return identityProvider(call.context, call.caller.orgId, call.params.providerId);
  });
  on.create('/identityProviders', (call) => {
    const { context, caller, body } = call;
    requireAdmin(call);
    const provider = identityProviderIn(body, identityProvidersOf(context, caller.orgId));
    return addIdentityProvider(context, caller.orgId, provider);
  });
  on.put('/identityProviders/:providerId', (call) => {
    requireAdmin(call);
    const { id } = identityProvider(call.context, call.caller.orgId, call.params.providerId);
    changeIdentityProvider(call.context, id, identityProviderIn(call.body, othersThan(call, id)));
    forgetProvider(call.context.db, id);
  });
  on.delete('/identityProviders/:providerId', (call) => {
    const { context, caller, params } = call;
    requireAdmin(call);
    const { id } = identityProvider(context, caller.orgId, params.providerId);
    requireWayIn(call, securityPolicyOf(context, caller.orgId), othersThan(call, id));
    context.db.run('DELETE FROM identity_providers WHERE id = ?', id);
  });
}

const requireAdmin = ({ context, caller }: Call) =>
  requirePermission(context, caller, 'halvio.organization|update');

/** The ways in that are open to members. Each of the org's own providers is one of them. */
const waysIn = (policy: SecurityPolicy, providers: readonly IdentityProvider[]) =>
  authMethods(policy, false).flatMap((method) =>
    method === 'sso' ? providers.map(({ id }) => id) : [method],
  );

/**
 * Answers 400 to a change that could lock the org out. Whoever closes a way in has come by another one: that shows
 * that it works, and that somebody is left who can open them again.
 */
function requireWayIn(
  { context, caller }: Call,
  policy: SecurityPolicy,
  providers: readonly IdentityProvider[],
): void {
  const open = waysIn(policy, providers);
  if (!open.length) {
    throw wrongField('allowPassword', 'Nobody could sign in any more.');
  }
  if (policy.mfaRequired && !policy.mfaMethods.length) {
    throw wrongField('mfaMethods', 'Nobody could sign in any more.');
  }
  const former = waysIn(securityPolicyOf(context, caller.orgId), identityProvidersOf(context, caller.orgId));
  const { primaryFactor, providerId } = found(liveSession(context.db, caller.sessionId));
  if (former.some((way) => !open.includes(way)) && !open.includes(providerId ?? primaryFactor)) {
    throw wrongField('allowPassword', 'Log in by one of the ways that stay open first.');
  }
}

const othersThan = ({ context, caller }: Call, id: string) =>
  identityProvidersOf(context, caller.orgId).filter((provider) => provider.id !== id);
