import { Service, inject, signal } from '@angular/core';

import { AuthBusEvents, DataBusEvents } from '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';
import { WindowToken } from '../environment/window-token';
import { LoggerService } from '../logging/logger.service';
import { LeaveGuard } from '../window/leave-guard';
import { GraceRetries } from './grace-retries';
import { PendingLoginOrg } from './pending-login-org';
import { SessionApi } from './session-api';
import { SessionStore } from './session-store';

/** So long a log-out waits for what is still being sent. */
const PATIENCE_MS = 5000;

/** Ends the page's session. */
@Service()
export class SignOut {
  private readonly store = inject(SessionStore);
  private readonly api = inject(SessionApi);
  private readonly bus = inject(ServiceBus);
  private readonly graceRetries = inject(GraceRetries);
  private readonly logger = inject(LoggerService);
  private readonly window = inject(WindowToken);
  private readonly leaving = inject(LeaveGuard);
  private readonly isWaiting = signal(false);
  /** Whether a log-out waits for something that is still being sent. */
  readonly isLoggingOut = this.isWaiting.asReadonly();

  /** `skipRevoke` is for when the service has ended all sessions of the person itself. */
  readonly logout = (skipRevoke = false): void => {
    if (this.store.isEmpty()) {
      return;
    }
    if (!skipRevoke) {
      this.revoke();
    }
    this.store.clear();
    PendingLoginOrg.clear();
    this.announce();
  };

  /**
   * Logs out because the person has chosen to, once their last message is sent. Whoever uses the browser next finds
   * nothing that they had begun to write.
   */
  readonly logoutForGood = async (): Promise<void> => {
    this.isWaiting.set(true);
    await this.leaving.allSent(PATIENCE_MS);
    this.isWaiting.set(false);
    if (!this.store.isEmpty()) {
      this.bus.publish(AuthBusEvents.LeavingForGood);
      this.logout();
    }
  };

  /** Ends only this page's session, which is over. In other orgs the person goes on in other tabs. */
  readonly leaveOrg = (): void => {
    if (!this.store.isEmpty()) {
      this.store.abandon();
      this.announce();
    }
  };

  /** Ends a session that the service refuses. If another tab has stored one since, the page loads anew with that. */
  expire(): void {
    const isOtherStored = this.store.isOtherStored();
    this.leaveOrg();
    if (isOtherStored) {
      this.window.location.assign(this.window.document.baseURI);
    }
  }

  /** Ends this page's session after another tab has changed the stored one, which stays as it is. */
  leaveToOtherTab(hasLoggedOutThere: boolean): void {
    if (this.store.isEmpty()) {
      return;
    }
    if (hasLoggedOutThere) {
      this.revoke();
    }
    this.store.forget();
    this.announce();
  }

  /** Call this before the values are cleared, because the request is authorized by the same token. */
  private revoke(): void {
    const sessionToken = this.store.sessionToken();
    if (sessionToken) {
      this.api
        .revokeSession(sessionToken)
        .catch((error: unknown) => this.logger.debug('[StytchAuthService] Session revoke failed', error));
    }
  }

  private announce(): void {
    this.graceRetries.stop();
    this.bus.publish(AuthBusEvents.Logout);
    this.bus.publish(DataBusEvents.ResetData);
  }
}
