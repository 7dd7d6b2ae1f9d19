import { Service, inject } from '@angular/core';

import { isSameEmail } from '@common/connections/needs-attention';
import { AuthStateResponse, DiscoveryResponse, TrustedLogin } from '@common/protocol/auth-records';

import { UserApi } from '../api/user-api';
import { isHttpErrorResponse } from '../http/http-errors';
import { LocationConfigService } from '../location/location-config.service';
import { explained, rethrowAuthError } from '../session/auth-errors';
import { OrgExchange } from '../session/org-exchange';
import { SessionStore } from '../session/session-store';
import { ErrorUtils } from '../utils/error-utils';
import { judgePassword } from './password-strength';
import { passwordResetAddress, registrationAddress } from './return-addresses';
import { SignInApi } from './sign-in-api';

function required<T>(answer: T | null | undefined): T {
  if (!answer) {
    throw new Error('Failed to authenticate');
  }
  return answer;
}

/**
 * The first step of a sign-in: finding one's orgs by e-mail, then a password or an account of another
 * provider.
 */
@Service()
export class PrimarySignIn {
  private readonly api = inject(SignInApi);
  private readonly users = inject(UserApi);
  private readonly store = inject(SessionStore);
  private readonly orgExchange = inject(OrgExchange);
  private readonly location = inject(LocationConfigService);

  /** The token of an e-mail code or link, with which the person can register in one of the orgs found. */
  private intermediateToken: string | undefined;

  readonly sendEmailOtp = (email: string) => this.api.sendEmailOtp(email);

  readonly authenticateEmailOtp = async (email: string, code: string): Promise<DiscoveryResponse> =>
    this.discovered(await this.api.authenticateEmailOtp(email, code).catch(rethrowAuthError));

  /** Whether the link of an invitation went to this address. */
  readonly isInvitationTo = async (email: string, token: string): Promise<boolean> => {
    const { email_address } = await explained(this.api.getDiscoveryRecipient(token));
    return isSameEmail(email_address, email);
  };

  /** Redeems the token of a link in a mail. */
  readonly authenticate = async (
    token: string,
    tokenType: string,
  ): Promise<DiscoveryResponse | undefined> => {
    if (token && tokenType === 'discovery') {
      return this.discovered(await explained(this.api.discoveryAuthenticate(token)));
    }
    if (token && tokenType === 'multi_tenant_magic_links') {
      const answer = required(await explained(this.api.magicLinkAuthenticate(token)));
      this.store.hold({
        sessionToken: answer.session_token,
        session: answer.member_session,
        user: answer.member,
      });
      return answer;
    }
    return undefined;
  };

  /** Starts the registration in an org. No sign-in is completed until it ends. */
  readonly exchangeIntermediateToken = async (stytchOrgId: string): Promise<void> => {
    if (!this.intermediateToken) {
      return;
    }
    this.store.hold({ isRegistering: true });
    try {
      this.apply(await this.api.exchangeIntermediateSession(this.intermediateToken, stytchOrgId));
    } catch (error) {
      this.store.hold({ isRegistering: false });
      rethrowAuthError(error);
    }
  };

  readonly passwordLogin = async (email: string, password: string, stytchOrgId: string) =>
    this.apply(await explained(this.api.passwordLogin(email, password, stytchOrgId)));

  readonly oauthAuthenticate = async (oauthToken: string, requestedEmail?: string) =>
    this.apply(await explained(this.api.oauthAuthenticate(oauthToken, requestedEmail)));

  readonly ssoAuthenticate = async (ssoToken: string) =>
    this.apply(await explained(this.api.ssoAuthenticate(ssoToken)));

  readonly resetPasswordStart = (stytchOrgId: string, email: string) => {
    const address = passwordResetAddress(this.location.resetPasswordRedirectBase, this.store.authContext());
    return this.api.startResetPassword(stytchOrgId, email, address);
  };

  readonly resetPasswordByEmail = async (resetToken: string, password: string) =>
    this.apply(await explained(this.api.resetPasswordFromEmail(resetToken, password)));

  readonly checkPasswordStrength = async (password: string, confirmationMatches: boolean) =>
    judgePassword(await this.api.checkPasswordStrength(password), password, confirmationMatches);

  /** Uses the link of a lockout mail. Nobody is signed in by it. */
  readonly unlockMember = async (token: string): Promise<void> => {
    await explained(this.api.magicLinkAuthenticate(token));
  };

  readonly createAccount = async (ownerEmail: string): Promise<void> => {
    const { registrationRedirectBase, prNumber } = this.location;
    try {
      await this.api.createAccount(ownerEmail, registrationAddress(registrationRedirectBase, prNumber));
    } catch (error) {
      if (!isHttpErrorResponse(error) || error.status !== 400) {
        throw new Error('Failed to create account', { cause: error });
      }
      const reason = ErrorUtils.extractErrorMessage(error.error).replace('Anonymous org', 'Organization');
      throw new Error(`Failed to create account: ${reason}`, { cause: error });
    }
  };

  readonly getHalvioUser = (userId: string) => this.users.getUser(userId);

  /** Resolves to the accounts that are left. */
  readonly deleteTrustedLogin = async ({ member, organization }: TrustedLogin) => {
    await this.api.deleteTrustedLogin(member.emailAddress, organization.stytchOrgId);
    return this.api.getTrustedLogins();
  };

  private discovered(answer: DiscoveryResponse | null): DiscoveryResponse {
    const discovery = required(answer);
    this.intermediateToken = discovery.intermediate_session_token;
    return discovery;
  }

  /** Returns whether a second factor is missing. */
  private apply(result: AuthStateResponse): boolean {
    return this.orgExchange.updateAuthState(result);
  }
}
