import { AuthContext } from '@client/core/session/auth-context';
import { withQuery } from '@client/core/sign-in/return-addresses';

/** One of an org's own sign-in providers, as either of two answers of the service names it. */
export type SsoConnection =
  | { readonly connectionId: string; readonly displayName: string }
  | { readonly connection_id: string; readonly display_name: string };

export interface SignInStart {
  /** The vendor's address for browsers. */
  readonly vendorBase: string;
  readonly publicToken: string;
  readonly returnAddress: string;
}

/** The address to which the vendor sends the browser back, into the same sign-in. */
export function returnAddress(base: string, context: AuthContext, email: string): string {
  return withQuery(base, {
    is_electron: context.isElectronAuth,
    next_route: context.nextRoute,
    external_connection_id: context.externalConnectionId,
    pr_number: context.prNumber,
    is_embed_popup: context.isEmbedPopup || undefined,
    embed_channel_id: context.embedChannelId,
    electron_protocol: context.electronProtocol,
    requested_email: email,
  });
}

export function oauthStartAddress(
  provider: 'google' | 'microsoft',
  { vendorBase, publicToken, returnAddress }: SignInStart,
  email: string,
  organizationId: string,
): string {
  return withQuery(`${vendorBase}/v1/b2b/public/oauth/${provider}/start`, {
    public_token: publicToken,
    provider_login_hint: email,
    organization_id: organizationId,
    login_redirect_url: returnAddress,
  });
}

export function ssoStartAddress(
  connectionId: string,
  { vendorBase, publicToken, returnAddress }: SignInStart,
): string {
  return withQuery(`${vendorBase}/v1/public/sso/start`, {
    connection_id: connectionId,
    public_token: publicToken,
    login_redirect_url: returnAddress,
  });
}
