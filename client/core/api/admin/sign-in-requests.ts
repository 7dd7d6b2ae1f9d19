/*
 * Sends the requests that prove who somebody is: mail links and codes, passwords, outside sign-in,
 * second factors and passkeys. Some answers carry an intermediate token that is then exchanged for
 * a session in a chosen org, and tokens are passed in by the caller, not kept here. The one thing
 * remembered is an opaque text about the device's known logins. It is read from local storage into
 * a request header, and a new value in the response replaces it. Subclasses share that path
 * through postTrusted.
 */
import { HttpHeaders, HttpResponse } from '@angular/common/http';

import { BaseApiService } from '../../http/base-api.service';
import { ResponseHeaderUtils } from '../../http/response-header-utils';
import {
  AuthStateResponse,
  AuthStatusResponse,
  DiscoveryResponse,
  Fido2Credential,
  MfaMethod,
  PasswordStrengthResponse,
  TotpRegistration,
  TrustedLogin,
  UserSecurity,
} from '../../records/auth-records';
import { BrowserStorageService } from '../../storage/browser-storage.service';
import { path } from '../path';

/**
 * Exported so that other code can reach the same entry in local storage; renaming it would make
 * devices lose the value they hold.
 */
export const TRUSTED_LOGINS_KEY = 'trusted-logins';
/**
 * One name for both directions: the header is sent with the stored value and read from the
 * response.
 */
const TRUSTED_LOGINS_HEADER = 'X-Trusted-Logins';

/** Whom a second factor belongs to, by the authentication vendor's ids, and the session that asks. */
export interface SecondFactorOwner {
  readonly organizationId: string;
  readonly memberId: string;
  /**
   * Both tokens are optional by type, and nothing here checks that one is present.
   */
  readonly sessionToken?: string;
  readonly intermediateSessionToken?: string;
}

/** A new passkey as the service takes it; bytes are base64url texts. */
export interface Fido2Registration {
  readonly id: string;
  readonly rawId: string;
  readonly type: string;
  readonly response: { readonly attestationObject: string; readonly clientDataJson: string };
}

/**
 * The signed answer of a passkey at sign-in. userHandle may be null because an authenticator need
 * not return one.
 */
export interface Fido2Assertion {
  readonly id: string;
  readonly rawId: string;
  readonly type: string;
  readonly response: {
    readonly authenticatorData: string;
    readonly clientDataJson: string;
    readonly signature: string;
    readonly userHandle: string | null;
  };
}

/**
 * Maps the camel-case owner to the snake-case fields of the body. A token that is missing becomes
 * undefined, and JSON leaves such a field out: an owner with just a session token sends no
 * intermediate_session_token at all.
 */
const owner = ({ organizationId, memberId, ...tokens }: SecondFactorOwner) => ({
  organization_id: organizationId,
  member_id: memberId,
  session_token: tokens.sessionToken,
  intermediate_session_token: tokens.intermediateSessionToken,
});

/** Signing in and what proves who somebody is. Bodies below `v1/stytch/` are in snake case. */
export abstract class SignInRequests extends BaseApiService {
  sendMagicLink(email: string, discoveryRedirectUrl: string): Promise<AuthStatusResponse> {
    const body = { email_address: email, discovery_redirect_url: discoveryRedirectUrl };
    return this.post('v1/stytch/magic_links/email/discovery/send', body);
  }

  sendEmailOtp(email: string): Promise<AuthStatusResponse> {
    return this.post('v1/stytch/otps/email/discovery/send', { email_address: email });
  }

  /**
   * Uses postTrusted, unlike sendEmailOtp: this step proves the address, so the list of known
   * logins is sent along and may come back changed. The answer is null if the response has no
   * body.
   */
  authenticateEmailOtp(email: string, code: string): Promise<DiscoveryResponse | null> {
    return this.postTrusted('v1/stytch/otps/email/discovery/authenticate', { email_address: email, code });
  }

  discoveryAuthenticate(token: string): Promise<DiscoveryResponse | null> {
    return this.postTrusted('v1/stytch/magic_links/discovery/authenticate', {
      discovery_magic_links_token: token,
    });
  }

  /**
   * The answer is typed as both a session state and a discovery result, so callers have to look at
   * the fields to see which way to go on.
   */
  magicLinkAuthenticate(token: string): Promise<(AuthStateResponse & DiscoveryResponse) | null> {
    return this.postTrusted('v1/stytch/magic_links/authenticate', { magic_links_token: token });
  }

  /**
   * Second step after a discovery: the intermediate token proves the person, and the organization
   * id picks where the session is opened.
   */
  exchangeIntermediateSession(intermediateToken: string, organizationId: string): Promise<AuthStateResponse> {
    const body = { intermediate_session_token: intermediateToken, organization_id: organizationId };
    return this.post('v1/stytch/discovery/intermediate_sessions/exchange', body);
  }

  passwordLogin(email: string, password: string, organizationId: string): Promise<AuthStateResponse> {
    const body = { email_address: email, password, organization_id: organizationId };
    return this.post('v1/stytch/passwords/authenticate', body);
  }

  oauthAuthenticate(oauthToken: string, requestedEmail?: string): Promise<AuthStateResponse> {
    // Without a requested e-mail the field is undefined and drops out of the JSON.
    const body = { oauth_token: oauthToken, requested_email: requestedEmail };
    return this.post('v1/stytch/oauth/authenticate', body);
  }

  ssoAuthenticate(ssoToken: string): Promise<AuthStateResponse> {
    return this.post('v1/stytch/sso/authenticate', { sso_token: ssoToken });
  }

  /**
   * Moves from an existing full session to another organization; exchangeIntermediateSession does
   * the same from an intermediate token.
   */
  exchangeSessionToken(organizationId: string, sessionToken: string): Promise<AuthStateResponse> {
    const body = { session_token: sessionToken, organization_id: organizationId };
    return this.post('v1/stytch/sessions/exchange', body);
  }

  revokeSession(sessionToken: string): Promise<unknown> {
    return this.post('v1/stytch/sessions/revoke', { session_token: sessionToken });
  }

  /** The refresh token alone is the body. A page without a session sends the session token that came with it. */
  authenticate(refreshToken: string, sessionToken?: string): Promise<AuthStateResponse> {
    // The Authorization header is set just when a session token is given. An empty string counts
    // as none, so no Bearer header without a token goes out.
    const headers = new HttpHeaders(sessionToken ? { Authorization: `Bearer ${sessionToken}` } : {});
    return this.post('v1/refreshTokens/exchange', refreshToken, { headers });
  }

  changePassword(
    organizationId: string,
    email: string,
    existingPassword: string,
    newPassword: string,
  ): Promise<unknown> {
    return this.post('v1/stytch/passwords/existing_password/reset', {
      organization_id: organizationId,
      email_address: email,
      existing_password: existingPassword,
      new_password: newPassword,
    });
  }

  /**
   * First half of a reset by mail. The token that resetPasswordFromEmail needs is not in this
   * answer's type; it has to be supplied by the caller.
   */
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

  loadUserSecurity(userId: string): Promise<UserSecurity> {
    return this.get(path`v1/orgs/[org]/users/${userId}/security`);
  }

  /**
   * Not below v1/stytch/, so the field stays in camel case.
   */
  updateDefaultMfaMethod(userId: string, defaultMfaMethod: MfaMethod): Promise<unknown> {
    return this.patch(path`v1/orgs/[org]/users/${userId}/security`, { defaultMfaMethod });
  }

  sendSmsCode(phoneNumber: string, member: SecondFactorOwner): Promise<unknown> {
    // The phone number goes along with the owner; authenticateSmsCode then sends the code with the
    // owner but without the number.
    return this.post('v1/stytch/otps/sms/send', { mfa_phone_number: phoneNumber, ...owner(member) });
  }

  authenticateSmsCode(code: string, member: SecondFactorOwner): Promise<AuthStateResponse> {
    return this.post('v1/stytch/otps/sms/authenticate', { code, ...owner(member) });
  }

  /**
   * The member id comes last here, after mfa_phone_numbers, while deleteTotp puts it before its
   * last segment. The order is part of the address, so don't align the two.
   */
  deleteMFAPhoneNumber(organizationId: string, memberId: string): Promise<unknown> {
    return this.delete(path`v1/stytch/organizations/${organizationId}/members/mfa_phone_numbers/${memberId}`);
  }

  createTotp(member: SecondFactorOwner): Promise<TotpRegistration> {
    return this.post('v1/stytch/totp', owner(member));
  }

  authenticateTotp(code: string, member: SecondFactorOwner): Promise<AuthStateResponse> {
    return this.post('v1/stytch/totp/authenticate', { code, ...owner(member) });
  }

  deleteTotp(organizationId: string, memberId: string): Promise<unknown> {
    return this.delete(path`v1/stytch/organizations/${organizationId}/members/${memberId}/totp`);
  }

  /**
   * Returns the whole response, not just its body, so the caller can also read the headers that
   * come with the creation options.
   */
  registerFido2Credential(nickName: string): Promise<HttpResponse<PublicKeyCredentialCreationOptionsJSON>> {
    return this.post('v1/fido2/register', { nickName }, { returnResponse: true });
  }

  completeFido2Registration(credential: Fido2Registration): Promise<AuthStateResponse | null> {
    // The extensions stand after the spread, so the body carries an empty object there whatever
    // the credential holds.
    return this.post('v1/fido2/completeRegistration', { ...credential, extensions: {} });
  }

  getFido2Credentials(): Promise<readonly Fido2Credential[]> {
    return this.get('v1/fido2/credentials');
  }

  deleteFido2Credential(credentialId: string): Promise<unknown> {
    return this.delete(path`v1/fido2/credentials/${credentialId}`);
  }

  /**
   * First step of a passkey sign-in: the browser signs these options, and completeFido2Assertion
   * sends the result.
   */
  getFido2AssertionOptions(): Promise<PublicKeyCredentialRequestOptionsJSON> {
    return this.get('v1/fido2/assertionOptions');
  }

  completeFido2Assertion(
    assertion: Fido2Assertion,
  ): Promise<{ readonly authenticatedSession?: AuthStateResponse } | null> {
    return this.post('v1/fido2/assert', assertion);
  }

  /**
   * Sends the stored text so that the service can tell which logins are meant, but does not store
   * a new one from the response.
   */
  getTrustedLogins(): Promise<readonly TrustedLogin[]> {
    return this.get('v1/trustedlogins', { headers: trustedLoginsHeader() });
  }

  async deleteTrustedLogin(email: string, authOrgId: string): Promise<unknown> {
    // The full response is needed because the updated list comes in a header. The const assertion
    // keeps returnResponse as the literal true, on which the typing of the result can depend.
    const options = { headers: trustedLoginsHeader(), returnResponse: true } as const;
    return keepTrustedLogins(await this.delete(path`v1/trustedlogins/${email}/${authOrgId}`, options));
  }

  /** The service names the accounts of a device in an opaque text, which the device gives back. */
  protected async postTrusted<T>(requestPath: string, body: unknown): Promise<T | null> {
    // The header is read anew for each call, so a value kept from the previous response is used at
    // once. With 'a' stored and 'b' in the response, the next call sends 'b'. If the request
    // fails, the await throws and 'a' stays.
    const options = { headers: trustedLoginsHeader(), returnResponse: true } as const;
    return keepTrustedLogins(await this.post<T>(requestPath, body, options));
  }
}

function trustedLoginsHeader(): HttpHeaders {
  // Local storage holds strings, so an undefined once written there reads back as the text
  // 'undefined'. That text is treated like a missing value, and no header is sent.
  const known = BrowserStorageService.getLocalStorageItem(TRUSTED_LOGINS_KEY);
  return known && known !== 'undefined'
    ? new HttpHeaders({ [TRUSTED_LOGINS_HEADER]: known })
    : new HttpHeaders();
}

/**
 * Takes the new list out of the response before handing on the body, which lets callers return its
 * result directly. The body may be null.
 */
function keepTrustedLogins<T>(response: HttpResponse<T>): T | null {
  const trusted = ResponseHeaderUtils.getFromHeader(response, TRUSTED_LOGINS_HEADER);
  // A response without the header leaves the stored value alone, so it is not wiped by answers
  // that say nothing about it.
  if (trusted) {
    BrowserStorageService.setLocalStorageItem(TRUSTED_LOGINS_KEY, trusted);
  }
  return response.body;
}
