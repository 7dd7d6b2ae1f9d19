import { HttpResponse } from '@angular/common/http';
import { Service } from '@angular/core';

import {
  AuthStateResponse,
  Fido2Credential,
  MfaMethod,
  TotpRegistration,
  UserSecurity,
} from '@common/protocol/auth-records';

import { path } from '../api/path';
import { TrustedApi } from '../api/trusted-api';

/**
 * The account that a second factor belongs to, by the authentication vendor's ids, and the session that asks.
 */
export interface SecondFactorOwner {
  readonly organizationId: string;
  readonly memberId: string;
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

const owner = ({ organizationId, memberId, ...tokens }: SecondFactorOwner) => ({
  organization_id: organizationId,
  member_id: memberId,
  session_token: tokens.sessionToken,
  intermediate_session_token: tokens.intermediateSessionToken,
});

/** The REST client for second factors, passkeys and new passwords. */
@Service()
export class CredentialsApi extends TrustedApi {
  changePassword(
    organizationId: string,
    email: string,
    existingPassword: string,
    newPassword: string,
  ): Promise<unknown> {
    const body = {
      organization_id: organizationId,
      email_address: email,
      existing_password: existingPassword,
      new_password: newPassword,
    };
    const headers = this.trustedLogins();
    return this.post('v1/stytch/passwords/existing_password/reset', body, { headers });
  }

  loadUserSecurity(userId: string): Promise<UserSecurity> {
    return this.get(path`v1/orgs/[org]/users/${userId}/security`);
  }

  updateDefaultMfaMethod(userId: string, defaultMfaMethod: MfaMethod): Promise<unknown> {
    return this.patch(path`v1/orgs/[org]/users/${userId}/security`, { defaultMfaMethod });
  }

  sendSmsCode(phoneNumber: string, member: SecondFactorOwner): Promise<unknown> {
    return this.post('v1/stytch/otps/sms/send', { mfa_phone_number: phoneNumber, ...owner(member) });
  }

  authenticateSmsCode(code: string, member: SecondFactorOwner): Promise<AuthStateResponse> {
    const headers = this.trustedLogins();
    return this.post('v1/stytch/otps/sms/authenticate', { code, ...owner(member) }, { headers });
  }

  deleteMFAPhoneNumber(organizationId: string, memberId: string): Promise<unknown> {
    return this.delete(path`v1/stytch/organizations/${organizationId}/members/mfa_phone_numbers/${memberId}`);
  }

  createTotp(member: SecondFactorOwner): Promise<TotpRegistration> {
    return this.post('v1/stytch/totp', owner(member));
  }

  authenticateTotp(code: string, member: SecondFactorOwner): Promise<AuthStateResponse> {
    const headers = this.trustedLogins();
    return this.post('v1/stytch/totp/authenticate', { code, ...owner(member) }, { headers });
  }

  deleteTotp(organizationId: string, memberId: string): Promise<unknown> {
    return this.delete(path`v1/stytch/organizations/${organizationId}/members/${memberId}/totp`);
  }

  registerFido2Credential(nickName: string): Promise<HttpResponse<PublicKeyCredentialCreationOptionsJSON>> {
    return this.post('v1/fido2/register', { nickName }, { returnResponse: true });
  }

  completeFido2Registration(credential: Fido2Registration): Promise<AuthStateResponse | null> {
    return this.post('v1/fido2/completeRegistration', { ...credential, extensions: {} });
  }

  getFido2Credentials(): Promise<readonly Fido2Credential[]> {
    return this.get('v1/fido2/credentials');
  }

  deleteFido2Credential(credentialId: string): Promise<unknown> {
    return this.delete(path`v1/fido2/credentials/${credentialId}`);
  }

  getFido2AssertionOptions(): Promise<PublicKeyCredentialRequestOptionsJSON> {
    return this.get('v1/fido2/assertionOptions');
  }

  completeFido2Assertion(
    assertion: Fido2Assertion,
  ): Promise<{ readonly authenticatedSession?: AuthStateResponse } | null> {
    return this.post('v1/fido2/assert', assertion, { headers: this.trustedLogins() });
  }
}
