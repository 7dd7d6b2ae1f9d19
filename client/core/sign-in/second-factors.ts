import { Service, inject } from '@angular/core';

import { AuthStateResponse } from '@common/protocol/auth-records';

import { explained, rethrowAuthError } from '../session/auth-errors';
import { OrgExchange } from '../session/org-exchange';
import { SessionStore } from '../session/session-store';
import { CredentialsApi, Fido2Assertion, SecondFactorOwner } from './credentials-api';
import { createPasskey, usePasskey } from './passkeys';

/** Leaves the second-factor page time to show that the set-up is complete. */
const ENROLMENT_DELAY_MS = 3000;

export interface SecondFactorUse {
  /** True when the factor is needed to sign in, false when the account settings check it. */
  readonly duringSignIn?: boolean;
  /** True when the factor is being set up during the sign-in. */
  readonly enrolling?: boolean;
}

/** Text messages, authenticator apps and passkeys, both at the sign-in and in the account settings. */
@Service()
export class SecondFactors {
  private readonly api = inject(CredentialsApi);
  private readonly store = inject(SessionStore);
  private readonly orgExchange = inject(OrgExchange);

  readonly sendSmsOtp = (phoneNumber: string, member: SecondFactorOwner) =>
    this.api.sendSmsCode(phoneNumber, member);

  readonly authenticateSmsOtp = async (code: string, member: SecondFactorOwner, use: SecondFactorUse = {}) =>
    this.accept(await explained(this.api.authenticateSmsCode(code, member)), use);

  readonly registerTotp = (member: SecondFactorOwner) => explained(this.api.createTotp(member));

  readonly authenticateTotp = async (code: string, member: SecondFactorOwner, use: SecondFactorUse = {}) =>
    this.accept(await explained(this.api.authenticateTotp(code, member)), use);

  readonly registerFido2Credential = async (nickName: string, enrolling = false): Promise<void> => {
    const { body: options } = await this.api.registerFido2Credential(nickName);
    const result = options && (await this.api.completeFido2Registration(await createPasskey(options)));
    if (!result) {
      throw new Error('Failed to authenticate');
    }
    this.accept(result, { enrolling }, true);
  };

  readonly authenticateFido2 = async (): Promise<void> =>
    this.authenticateFido2Key(await usePasskey(await this.api.getFido2AssertionOptions()));

  readonly authenticateFido2Key = async (assertion: Fido2Assertion): Promise<void> => {
    const answer = await this.api.completeFido2Assertion(assertion).catch(rethrowAuthError);
    if (!answer?.authenticatedSession) {
      throw new Error('Failed to authenticate');
    }
    this.orgExchange.updateAuthState(answer.authenticatedSession);
    this.store.hold({ mfaConfig: undefined, hasTriedToRefreshToken: true });
  };

  private accept(
    result: AuthStateResponse,
    { duringSignIn = false, enrolling = false }: SecondFactorUse,
    stayInOrg = !duringSignIn,
  ): void {
    const memberId = this.store.user()?.member_id;
    const apply = () => {
      // If the person has signed out meanwhile, they must not be signed in again.
      if (this.store.user()?.member_id === memberId) {
        this.orgExchange.updateAuthState(result, stayInOrg, enrolling);
        this.store.hold({ mfaConfig: undefined, hasTriedToRefreshToken: true });
      }
    };
    if (enrolling) {
      setTimeout(apply, ENROLMENT_DELAY_MS);
    } else {
      apply();
    }
  }
}
