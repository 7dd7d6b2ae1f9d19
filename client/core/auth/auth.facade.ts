import { Service, computed, inject } from '@angular/core';

import { TrustedLogin } from '@common/protocol/auth-records';

import { LoggerService } from '../logging/logger.service';
import { Identity } from '../session/identity';
import { SessionStore } from '../session/session-store';
import { SignInApi } from '../sign-in/sign-in-api';
import { StytchAuthService } from '../sign-in/stytch-auth.service';
import { importAgain } from '../utils/async/import-again';
import { onDemand } from '../utils/async/on-demand';
import { AccountSecurity } from './account-security';
import { OrgLastLogin } from './org-last-login';
import { OrgRoles } from './org-roles';
import { Permissions } from './permissions';
import { SignInCompletion } from './sign-in-completion';
import { UserStatuses } from './user-statuses';

/** The signed-in person for the rest of the client: who they are, in which org, and what they may do. */
@Service()
export class AuthFacade {
  private readonly store = inject(SessionStore);
  private readonly auth = inject(StytchAuthService);
  private readonly identity = inject(Identity);
  private readonly rights = inject(Permissions);
  private readonly orgRoles = inject(OrgRoles);
  private readonly completion = inject(SignInCompletion);
  private readonly security = inject(AccountSecurity);
  private readonly statuses = inject(UserStatuses);
  private readonly profile = onDemand(() =>
    importAgain(() => import('./account-profile')).then((module) => module.AccountProfile),
  );
  private readonly api = inject(SignInApi);
  private readonly logger = inject(LoggerService);

  readonly session = this.store.session;
  readonly sessionToken = this.store.sessionToken;
  readonly isTokenExpired = this.store.isTokenExpired;
  readonly hasTriedToRefreshToken = this.store.hasTriedToRefreshToken;

  readonly currentUserId = this.identity.userId;
  readonly currentOrgId = this.identity.orgId;
  readonly primaryOrgId = this.identity.primaryOrgId;
  readonly currentUserEmail = this.identity.email;
  readonly currentPersonId = this.identity.personId;
  readonly currentStytchUserId = this.identity.stytchMemberId;
  readonly currentStytchOrgId = this.identity.stytchOrgId;
  readonly currentUserRoles = this.orgRoles.roles;
  readonly currentUserIsOwner = this.orgRoles.isOwner;
  readonly currentUserIsOwnerOrAdmin = this.orgRoles.isOwnerOrAdmin;
  readonly orgLastLoginMap = inject(OrgLastLogin).map;

  readonly lacksSecondFactor = computed(() => this.store.mfaConfig() !== undefined);
  /** Whether the person is signed in with every factor and their permissions are known, even if there are none. */
  readonly isAuthenticated = computed(
    () => !this.lacksSecondFactor() && this.currentUserId() !== undefined && this.permissions() !== undefined,
  );
  readonly isAccepted = this.completion.isAccepted;
  readonly isResuming = this.completion.isUnderWay;
  readonly hasUnknownRights = this.rights.areUnknown;

  readonly permissions = this.rights.permissions;
  readonly hasPermission = this.rights.hasPermission;
  readonly hasScopedPermission = this.rights.hasScopedPermission;
  readonly getPermissions = this.rights.getPermissions;
  readonly loadUserScopedRoles = this.rights.loadUserScopedRoles;
  readonly removeScopedPermission = this.rights.removeScopedPermission;
  readonly forceRefreshOnNextToken = this.completion.forceRefreshOnNextToken;

  readonly logout = this.auth.logout;
  readonly logoutForGood = this.auth.logoutForGood;
  readonly isLoggingOut = this.auth.isLoggingOut;
  readonly leaveOrg = this.auth.leaveOrg;
  readonly verifyToken = this.auth.updateSession;
  readonly ensureValidToken = this.auth.ensureValidToken;
  readonly sendEmailOTP = this.auth.sendEmailOtp;
  readonly checkPasswordStrength = this.auth.checkPasswordStrength;

  /** Whether the service refuses the tokens that the embedding page gave. */
  readonly embedAuthError = this.store.embedAuthError;

  readonly userSecurity = this.security.userSecurity;
  readonly addPhoneNumberState = this.security.addPhoneNumberState;
  readonly loadUserSecurity = this.security.loadUserSecurity;
  readonly updateDefaultMfaMethod = this.security.updateDefaultMfaMethod;
  readonly editUserPhoneNumber = this.security.editUserPhoneNumber;
  readonly cancelEditPhoneNumber = this.security.cancelEditPhoneNumber;
  readonly sendPhoneVerificationCode = this.security.sendPhoneVerificationCode;
  readonly verifyPhoneNumber = this.security.verifyPhoneNumber;
  readonly deletePhoneNumber = this.security.deletePhoneNumber;
  readonly registerTotp = this.security.registerTotp;
  readonly authenticateTotp = this.security.authenticateTotp;
  readonly deleteTotpRegistration = this.security.deleteTotpRegistration;
  readonly registerFido2Credential = this.security.registerFido2Credential;
  readonly deleteFido2Credential = this.security.deleteFido2Credential;
  readonly authenticateFido2 = this.security.authenticateFido2;

  readonly currentStatus = this.statuses.currentStatus;
  readonly recentStatuses = this.statuses.recentStatuses;
  readonly initializeUserStatuses = this.statuses.initializeUserStatuses;
  readonly initUserStatuses = this.statuses.initUserStatuses;
  readonly setUserStatus = this.statuses.setUserStatus;
  readonly patchUserStatus = this.statuses.patchUserStatus;
  readonly clearUserStatus = this.statuses.clearUserStatus;
  readonly removeRecentStatus = this.statuses.removeRecentStatus;
  readonly getUserStatus = this.statuses.getUserStatus;

  readonly uploadUserAvatar = this.profile.uploadUserAvatar;
  readonly removeUserAvatar = this.profile.removeUserAvatar;
  readonly uploadOrgAvatar = this.profile.uploadOrgAvatar;
  readonly removeOrgLogo = this.profile.removeOrgLogo;
  readonly completeUserRegistration = this.profile.completeUserRegistration;
  readonly completeOrgRegistration = this.profile.completeOrgRegistration;

  setEmbedAuthError(): void {
    this.store.hold({ embedAuthError: true });
  }

  clearEmbedAuthError(): void {
    this.store.hold({ embedAuthError: false });
  }

  /** Called when the person's roles have changed: gets a new token and the new permissions. */
  async handleRoleUpdate(): Promise<void> {
    const userId = this.currentUserId();
    if (userId) {
      // The permissions may have changed even if the token can't be renewed.
      await this.auth.updateSession().catch(() => undefined);
      await Promise.all([
        this.getPermissions(userId),
        // A role in the org also counts in its spaces and channels.
        this.loadUserScopedRoles(this.rights.orgScope()),
      ]);
    }
  }

  /** The accounts that have signed in on this device. */
  async getTrustedLogins(): Promise<readonly TrustedLogin[]> {
    try {
      return await this.api.getTrustedLogins();
    } catch (error) {
      this.logger.error('[AuthFacade] Failed to get trusted logins', error);
      return [];
    }
  }
}
