import { Service, computed, effect, inject, untracked } from '@angular/core';

import { UserApi } from '../api/user-api';
import { AuthBusEvents, DataBusEvents } from '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';
import { ElectronServiceBus } from '../desktop-bridge/electron-service-bus';
import { LaunchDarklyFacade } from '../flags/launch-darkly.facade';
import { LoggerService } from '../logging/logger.service';
import { AuthContext } from '../session/auth-context';
import { Identity } from '../session/identity';
import { SessionRefresh } from '../session/session-refresh';
import { SessionStore } from '../session/session-store';
import { BrowserWindowService } from '../window/browser-window.service';
import { OrgLastLogin } from './org-last-login';
import { Permissions } from './permissions';
import { UserStatuses } from './user-statuses';

interface CompleteSession {
  readonly userId: string;
  readonly orgId: string;
  readonly email: string;
  readonly context: AuthContext;
}

/**
 * The event that hands the session over, if this page has signed somebody in for the desktop app, an embed or
 * a preview build.
 */
function handover({ isElectronAuth, isEmbedPopup, prNumber }: AuthContext) {
  if (isElectronAuth) {
    return AuthBusEvents.ElectronAuthCompleted;
  }
  if (isEmbedPopup) {
    return AuthBusEvents.EmbedPopupAuthCompleted;
  }
  return prNumber ? AuthBusEvents.PRAuthCompleted : undefined;
}

/**
 * Completes a sign-in once the service has accepted the person: loads permissions and flags, then tells the
 * rest of the client. Each new token starts another run, since the permissions may have changed with it.
 */
@Service()
export class SignInCompletion {
  private readonly session = inject(SessionStore);
  private readonly identity = inject(Identity);
  private readonly permissions = inject(Permissions);
  private readonly statuses = inject(UserStatuses);
  private readonly orgLastLogin = inject(OrgLastLogin);
  private readonly refresh = inject(SessionRefresh);
  private readonly flags = inject(LaunchDarklyFacade);
  private readonly api = inject(UserApi);
  private readonly bus = inject(ServiceBus);
  private readonly logger = inject(LoggerService);

  /** Only the newest run may go on. */
  private runId = 0;
  /** A person is another user in each org. */
  private lastUserId: string | undefined;
  private hasGoneOffline = false;
  private isRefreshDue = false;

  /**
   * Everything that a complete session consists of. Any change in it gives a new value, which starts another
   * run.
   */
  private readonly completeSession = computed((): CompleteSession | undefined => {
    const { session, identity } = this;
    const hasTokens = Boolean(session.sessionToken() && session.refreshToken());
    const isSettled = session.hasTriedToAuthenticate() && session.hasAppAllowedPrimaryAuth();
    const isUnderWay = session.mfaConfig() ?? (session.isRegistering() || session.isSwitchingToGuestOrg());
    const [userId, orgId, email] = [identity.userId(), identity.orgId(), identity.email()];
    const context = session.authContext();
    return hasTokens && isSettled && !isUnderWay && userId && orgId && email
      ? { userId, orgId, email, context }
      : undefined;
  });

  /** Whether the service has accepted the session. The permissions may still be on their way. */
  readonly isAccepted = computed(() => this.completeSession() !== undefined);

  /** True while it isn't known yet whether the stored session is still valid, or what the person may do. */
  readonly isUnderWay = computed(() => {
    const { session, permissions } = this;
    if (!session.hasTriedToAuthenticate()) {
      return !session.hasTriedToRefreshToken();
    }
    const awaitsRights = !permissions.permissions() && !permissions.areUnknown();
    return session.isSwitchingToGuestOrg() || (this.completeSession() !== undefined && awaitsRights);
  });

  constructor() {
    const storedUserId = this.identity.userId();
    // A stored session is renewed first, but its old token is still good for reading.
    if (storedUserId && !this.session.isTokenExpired()) {
      this.permissions.askAhead(storedUserId);
    }
    effect(() => {
      const complete = this.completeSession();
      const runId = ++this.runId;
      if (complete) {
        untracked(() => void this.run(complete, () => runId === this.runId));
      }
    });

    const browserWindow = inject(BrowserWindowService);
    const desktop = inject(ElectronServiceBus);
    effect(() => {
      if (!browserWindow.isOnline() || desktop.isSuspended() || desktop.isLocked()) {
        this.hasGoneOffline = true;
      }
    });
  }

  /** Lets the next run reload all data, even for the same org. */
  readonly forceRefreshOnNextToken = (): void => {
    this.isRefreshDue = true;
  };

  private async run({ userId, orgId, email, context }: CompleteSession, isCurrent: () => boolean) {
    const elsewhere = handover(context);
    if (elsewhere) {
      this.bus.publish(elsewhere);
      return;
    }
    if (this.lastUserId === undefined) {
      // Lets the socket connect meanwhile: the sooner it is there, the less has to be read again.
      this.bus.publish(AuthBusEvents.SessionAccepted);
    }
    const roles = this.permissions.loadUserScopedRoles(this.permissions.orgScope());
    const hasRights = await this.permissions.getPermissions(userId, isCurrent).catch(() => false);
    if (!hasRights) {
      return;
    }
    this.api
      .pingTimezone(Intl.DateTimeFormat().resolvedOptions().timeZone)
      .catch((error: unknown) => this.logger.error('[AuthFacade] Failed to ping timezone', error));
    await roles;
    if (this.identity.userId() !== userId) {
      return;
    }
    this.flags
      .initialize(userId, orgId, email)
      .catch((error: unknown) => this.logger.error('[AuthFacade] Failed to start the feature flags', error));
    this.refresh.initializeRefreshLoop();
    this.announce(userId, context);
  }

  private announce(userId: string, { nextRoute, externalConnectionId }: AuthContext): void {
    const isOtherUser = this.lastUserId !== undefined && this.lastUserId !== userId;
    if (isOtherUser) {
      // Resets once more: pages and sockets of the former user may have loaded some of their data since they
      // left.
      this.bus.publish(DataBusEvents.ResetData);
    }
    if (this.session.isLoggingIn() || this.hasGoneOffline || isOtherUser || this.isRefreshDue) {
      this.bus.publish(DataBusEvents.RefreshData);
      this.statuses.expectChanges();
      this.hasGoneOffline = false;
      this.isRefreshDue = false;
      this.session.hold({ isLoggingIn: false });
    }
    this.lastUserId = userId;
    this.orgLastLogin.record();
    const route = externalConnectionId
      ? `associate-external-connection/${encodeURIComponent(externalConnectionId)}`
      : nextRoute || '/';
    this.bus.publish(AuthBusEvents.TokenReceived, route);
  }
}
