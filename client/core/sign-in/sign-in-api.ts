import { Service } from '@angular/core';

import {
  AuthStateResponse,
  AuthStatusResponse,
  DiscoveryResponse,
  PasswordStrengthResponse,
  TrustedLogin,
} from '@common/protocol/auth-records';

import { path } from '../api/path';
import { TrustedApi } from '../api/trusted-api';

/** The REST client of the ways to sign in. Bodies below `v1/stytch/` are in snake case. */
@Service()
export class SignInApi extends TrustedApi {
  createAccount(ownerEmail: string, loginRedirectUrl: string): Promise<unknown> {
    return this.post('v1/orgs', { ownerEmail, loginRedirectUrl });
  }

  sendMagicLink(email: string, discoveryRedirectUrl: string): Promise<AuthStatusResponse> {
    const body = { email_address: email, discovery_redirect_url: discoveryRedirectUrl };
    return this.post('v1/stytch/magic_links/email/discovery/send', body);
  }

  sendEmailOtp(email: string): Promise<AuthStatusResponse> {
    return this.post('v1/stytch/otps/email/discovery/send', { email_address: email });
  }

  authenticateEmailOtp(email: string, code: string): Promise<DiscoveryResponse | null> {
    return this.postTrusted('v1/stytch/otps/email/discovery/authenticate', { email_address: email, code });
  }

  /** Tells to which address a link went, without using it. */
  getDiscoveryRecipient(token: string): Promise<{ readonly email_address: string }> {
    return this.post('v1/stytch/magic_links/discovery/recipient', { discovery_magic_links_token: token });
  }

  discoveryAuthenticate(token: string): Promise<DiscoveryResponse | null> {
    return this.postTrusted('v1/stytch/magic_links/discovery/authenticate', {
      discovery_magic_links_token: token,
    });
  }

  magicLinkAuthenticate(token: string): Promise<(AuthStateResponse & DiscoveryResponse) | null> {
    return this.postTrusted('v1/stytch/magic_links/authenticate', { magic_links_token: token });
  }

  exchangeIntermediateSession(intermediateToken: string, organizationId: string): Promise<AuthStateResponse> {
    const body = { intermediate_session_token: intermediateToken, organization_id: organizationId };
    return this.post('v1/stytch/discovery/intermediate_sessions/exchange', body);
  }

  passwordLogin(email: string, password: string, organizationId: string): Promise<AuthStateResponse> {
    const body = { email_address: email, password, organization_id: organizationId };
    return this.post('v1/stytch/passwords/authenticate', body, { headers: this.trustedLogins() });
  }

  oauthAuthenticate(oauthToken: string, requestedEmail?: string): Promise<AuthStateResponse> {
    const body = { oauth_token: oauthToken, requested_email: requestedEmail };
    return this.post('v1/stytch/oauth/authenticate', body);
  }

  ssoAuthenticate(ssoToken: string): Promise<AuthStateResponse> {
    return this.post('v1/stytch/sso/authenticate', { sso_token: ssoToken });
  }

  startResetPassword(
    organizationId: string,
    email: string,
    resetRedirectUrl: string,
  ): Promise<AuthStatusResponse> {
    return this.post('v1/stytch/passwords/email/reset/start', {
      organization_id: organizationId,
      email_address: email,
      reset_password_redirect_url: resetRedirectUrl,
    });
  }

  resetPasswordFromEmail(resetToken: string, password: string): Promise<AuthStateResponse> {
    return this.post('v1/stytch/passwords/email/reset', { password_reset_token: resetToken, password });
  }

  checkPasswordStrength(password: string): Promise<PasswordStrengthResponse | null> {
    return this.post('v1/stytch/passwords/strength_check', { password });
  }

  getTrustedLogins(): Promise<readonly TrustedLogin[]> {
    return this.get('v1/trustedlogins', { headers: this.trustedLogins() });
  }

  async deleteTrustedLogin(email: string, authOrgId: string): Promise<unknown> {
    const options = { headers: this.trustedLogins(), returnResponse: true } as const;
    return this.keepTrustedLogins(await this.delete(path`v1/trustedlogins/${email}/${authOrgId}`, options));
  }
}
