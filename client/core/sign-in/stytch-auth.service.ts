import { Service, inject } from '@angular/core';

import { OrgExchange } from '../session/org-exchange';
import { PendingLoginOrg } from '../session/pending-login-org';
import { SessionLifecycle } from '../session/session-lifecycle';
import { SessionRefresh } from '../session/session-refresh';
import { SessionStore } from '../session/session-store';
import { SignOut } from '../session/sign-out';
import { importAgain } from '../utils/async/import-again';
import { onDemand } from '../utils/async/on-demand';
import { PrimarySignIn } from './primary-sign-in';
import { TokenHandover } from './token-handover';

/** The front of signing in: the session that the page holds, and every way to get, keep, change and end one. */
@Service()
export class StytchAuthService {
  private readonly store = inject(SessionStore);
  private readonly refresh = inject(SessionRefresh);
  private readonly orgExchange = inject(OrgExchange);
  private readonly primary = inject(PrimarySignIn);
  private readonly secondFactors = onDemand(() =>
    importAgain(() => import('./second-factors')).then((module) => module.SecondFactors),
  );
  private readonly handover = inject(TokenHandover);
  private readonly signOut = inject(SignOut);

  readonly session = this.store.session;
  readonly user = this.store.user;
  readonly sessionToken = this.store.sessionToken;
  readonly refreshToken = this.store.refreshToken;
  readonly organization = this.store.organization;
  readonly connectedUserId = this.store.connectedUserId;
  readonly guestOrgId = this.store.guestOrgId;
  readonly mfaConfig = this.store.mfaConfig;
  readonly authContext = this.store.authContext;
  readonly hasTriedToAuthenticate = this.store.hasTriedToAuthenticate;
  readonly hasTriedToRefreshToken = this.store.hasTriedToRefreshToken;
  readonly isRegistering = this.store.isRegistering;
  readonly isSwitchingToGuestOrg = this.store.isSwitchingToGuestOrg;
  readonly hasAppAllowedPrimaryAuth = this.store.hasAppAllowedPrimaryAuth;
  readonly isExchangingSession = this.store.isExchangingSession;

  /** Sign-in pages call this before their first request, to say where the sign-in comes from. */
  readonly registerAuthContext = this.store.registerAuthContext;
  readonly clearStorageValues = this.store.clearStorageValues;
  readonly setPendingLoginOrg = PendingLoginOrg.set;
  readonly clearPendingLoginOrg = PendingLoginOrg.clear;
  readonly peekPendingLoginOrg = PendingLoginOrg.peek;

  readonly sendEmailOtp = this.primary.sendEmailOtp;
  readonly authenticateEmailOtp = this.primary.authenticateEmailOtp;
  readonly isInvitationTo = this.primary.isInvitationTo;
  readonly authenticate = this.primary.authenticate;
  readonly passwordLogin = this.primary.passwordLogin;
  readonly oauthAuthenticate = this.primary.oauthAuthenticate;
  readonly ssoAuthenticate = this.primary.ssoAuthenticate;
  readonly resetPasswordStart = this.primary.resetPasswordStart;
  readonly resetPasswordByEmail = this.primary.resetPasswordByEmail;
  readonly checkPasswordStrength = this.primary.checkPasswordStrength;
  readonly unlockMember = this.primary.unlockMember;
  readonly deleteTrustedLogin = this.primary.deleteTrustedLogin;

  readonly createAccount = this.primary.createAccount;
  readonly exchangeIntermediateToken = this.primary.exchangeIntermediateToken;
  readonly getHalvioUser = this.primary.getHalvioUser;

  readonly sendSmsOtp = this.secondFactors.sendSmsOtp;
  readonly authenticateSmsOtp = this.secondFactors.authenticateSmsOtp;
  readonly registerTotp = this.secondFactors.registerTotp;
  readonly authenticateTotp = this.secondFactors.authenticateTotp;
  readonly registerFido2Credential = this.secondFactors.registerFido2Credential;
  readonly authenticateFido2 = this.secondFactors.authenticateFido2;
  readonly authenticateFido2Key = this.secondFactors.authenticateFido2Key;

  readonly initElectronSession = this.handover.initElectronSession;
  readonly lookUpSession = this.handover.lookUpSession;
  readonly registerNewAuthToken = this.handover.registerNewAuthToken;
  readonly setExternalToken = this.handover.setExternalToken;

  readonly updateAuthState = this.orgExchange.updateAuthState;
  readonly exchangeSession = this.orgExchange.exchangeSession;
  readonly cancelActiveExchange = this.orgExchange.cancelActiveExchange;

  readonly updateSession = this.refresh.updateSession;
  readonly tryRefreshSession = this.refresh.tryRefreshSession;
  readonly refreshSession = this.refresh.refreshSession;
  readonly ensureValidToken = this.refresh.ensureValidToken;
  readonly initializeRefreshLoop = this.refresh.initializeRefreshLoop;
  readonly clearRefreshLoop = this.refresh.clearRefreshLoop;

  readonly logout = this.signOut.logout;
  readonly logoutForGood = this.signOut.logoutForGood;
  readonly isLoggingOut = this.signOut.isLoggingOut;
  readonly leaveOrg = this.signOut.leaveOrg;

  constructor() {
    inject(SessionLifecycle);
  }

  completeRegistration(): void {
    this.store.hold({ isRegistering: false });
  }
}
