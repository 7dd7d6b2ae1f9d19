import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { patchState, signalState } from '@ngrx/signals';

import { Fido2Credential, MfaMethod, TotpRegistration, UserSecurity } from '@common/protocol/auth-records';
import { TextOf, textEnum } from '@common/protocol/text-enum';

import { AuthBusEvents } from '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';
import { Feedback } from '../feedback/feedback';
import { AuthLockedOutError } from '../session/auth-errors';
import { Identity } from '../session/identity';
import { SessionStore } from '../session/session-store';
import { SecondFactorOwner } from '../sign-in/credentials-api';
import { importAgain } from '../utils/async/import-again';
import { onDemand } from '../utils/async/on-demand';

/** Where the phone editor of the account settings stands. */
export const PhoneEditState = textEnum('ReadonlyPhoneNumber', 'AddingPhoneNumber', 'VerificationCodeSent');
export type PhoneEditState = TextOf<typeof PhoneEditState>;

/**
 * The text after too many wrong codes. No mail opens the account then, as it does after wrong passwords: whoever can
 * read the mail must not get more attempts.
 */
const LOCKED_OUT = 'Your account has been locked due to too many failed attempts. Please try again later.';

interface SecurityState {
  readonly userSecurity: UserSecurity | undefined;
  readonly addPhoneNumberState: PhoneEditState;
}

const INITIAL: SecurityState = {
  userSecurity: undefined,
  addPhoneNumberState: PhoneEditState.ReadonlyPhoneNumber,
};

/** The second factors of the signed-in person: at the sign-in, which needs them, and in the settings. */
@Service()
export class AccountSecurity {
  private readonly api = onDemand(() =>
    importAgain(() => import('../sign-in/credentials-api')).then((module) => module.CredentialsApi),
  );
  private readonly factors = onDemand(() =>
    importAgain(() => import('../sign-in/second-factors')).then((module) => module.SecondFactors),
  );
  private readonly identity = inject(Identity);
  private readonly session = inject(SessionStore);
  private readonly feedback = inject(Feedback);

  private readonly state = signalState(INITIAL);
  readonly userSecurity = this.state.userSecurity;
  readonly addPhoneNumberState = this.state.addPhoneNumberState;

  constructor() {
    inject(ServiceBus)
      .on(AuthBusEvents.Logout)
      .pipe(takeUntilDestroyed())
      .subscribe(() => patchState(this.state, INITIAL));
  }

  readonly editUserPhoneNumber = () => this.showPhone(PhoneEditState.AddingPhoneNumber);
  readonly cancelEditPhoneNumber = () => this.showPhone(PhoneEditState.ReadonlyPhoneNumber);

  readonly loadUserSecurity = async (): Promise<void> => {
    const userId = this.identity.userId();
    if (userId) {
      const userSecurity = await this.report(
        this.api.loadUserSecurity(userId),
        'Failed to load user security',
      );
      if (this.identity.userId() === userId) {
        patchState(this.state, { userSecurity });
      }
    }
  };

  readonly updateDefaultMfaMethod = async (method: MfaMethod): Promise<void> => {
    const userId = this.identity.userId();
    if (userId) {
      const request = this.api.updateDefaultMfaMethod(userId, method);
      await this.report(request, 'Failed to update default MFA method');
      this.feedback.showSuccess('Default MFA method updated successfully');
      await this.loadUserSecurity();
    }
  };

  readonly sendPhoneVerificationCode = async (phoneNumber: string, keepEditState = false): Promise<void> => {
    const owner = this.owner();
    if (owner) {
      const request = this.factors.sendSmsOtp(phoneNumber, owner);
      await this.report(request, 'There was an error sending the verification code.', false);
      if (!keepEditState) {
        this.showPhone(PhoneEditState.VerificationCodeSent);
      }
    }
  };

  readonly verifyPhoneNumber = async (
    code: string,
    duringSignIn = false,
    enrolling = false,
  ): Promise<void> => {
    const owner = this.owner();
    if (owner) {
      const request = this.factors.authenticateSmsOtp(code, owner, { duringSignIn, enrolling });
      await this.report(request, 'There was an error verifying the phone number. Please try again', false);
      if (!duringSignIn) {
        this.feedback.showSuccess('Phone number verified successfully');
        await this.loadUserSecurity();
        this.showPhone(PhoneEditState.ReadonlyPhoneNumber);
      }
    }
  };

  readonly deletePhoneNumber = (): Promise<void> =>
    this.delete(
      ({ organizationId, memberId }) => this.api.deleteMFAPhoneNumber(organizationId, memberId),
      'There was an error deleting the phone number.',
    );

  readonly registerTotp = async (): Promise<TotpRegistration | undefined> => {
    const owner = this.owner();
    return owner && this.report(this.factors.registerTotp(owner), 'There was an error registering the TOTP');
  };

  readonly authenticateTotp = async (
    code: string,
    duringSignIn = false,
    enrolling = false,
  ): Promise<void> => {
    const owner = this.owner();
    if (owner) {
      const request = this.factors.authenticateTotp(code, owner, { duringSignIn, enrolling });
      await this.report(request, 'There was an error verifying the authenticator code');
      if (!duringSignIn) {
        this.feedback.showSuccess('Authenticator app verified successfully');
        await this.loadUserSecurity();
      }
    }
  };

  readonly deleteTotpRegistration = (): Promise<void> =>
    this.delete(
      ({ organizationId, memberId }) => this.api.deleteTotp(organizationId, memberId),
      'There was an error deleting the authenticator app.',
    );

  readonly registerFido2Credential = async (
    nickName: string,
    onDone?: () => void,
    enrolling = false,
  ): Promise<void> => {
    const request = this.factors.registerFido2Credential(nickName, enrolling);
    await this.report(request, 'There was an error registering the security key.');
    // The key is there, even if the list of all of them can't be read.
    const list = this.loadUserSecurity().catch(() => undefined);
    // A sign-in goes on at once, since it shows no list.
    if (!enrolling) {
      await list;
    }
    onDone?.();
  };

  readonly deleteFido2Credential = async ({ id }: Fido2Credential): Promise<void> => {
    await this.report(this.api.deleteFido2Credential(id), 'Failed to delete security key');
    await this.loadUserSecurity();
  };

  readonly authenticateFido2 = (): Promise<void> =>
    this.report(this.factors.authenticateFido2(), 'Failed to authenticate security key');

  /**
   * Deletes a second factor and reads them all again, so that the page shows what the service has. A toast
   * reports failures.
   */
  private async delete(
    request: (owner: SecondFactorOwner) => Promise<unknown>,
    failure: string,
  ): Promise<void> {
    const owner = this.owner();
    if (owner) {
      await this.report(request(owner), failure).catch(() => undefined);
      await this.loadUserSecurity();
    }
  }

  /** The owner of the second factors; nothing while the session isn't complete. */
  private owner(): SecondFactorOwner | undefined {
    const organizationId = this.identity.stytchOrgId();
    const memberId = this.identity.stytchMemberId();
    const sessionToken = this.session.sessionToken();
    return organizationId && memberId && sessionToken
      ? { organizationId, memberId, sessionToken }
      : undefined;
  }

  private showPhone(addPhoneNumberState: PhoneEditState): void {
    patchState(this.state, { addPhoneNumberState });
  }

  /** Shows a toast when the request fails, and passes the failure on. */
  private async report<T>(request: Promise<T>, failure: string, withReason = true): Promise<T> {
    try {
      return await request;
    } catch (error) {
      if (error instanceof AuthLockedOutError) {
        this.feedback.showError(LOCKED_OUT);
      } else {
        this.feedback.showError(failure, withReason ? reasonOf(error) : undefined);
      }
      throw error;
    }
  }
}

function reasonOf(error: unknown): unknown {
  if (!(error instanceof Error)) {
    return error;
  }
  // The browser's own words about a security key that nobody has touched are meant for developers.
  return error.name === 'NotAllowedError' ? undefined : error.message || undefined;
}
