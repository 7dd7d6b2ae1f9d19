import { Service, inject } from '@angular/core';

import { isHttpErrorResponse } from '../http/http-errors';
import { LoggerService } from '../logging/logger.service';
import { AuthStateResponse } from '../records/auth-records';
import { rethrowAuthError } from './auth-errors';
import { applyAuthResult, orgToSwitchTo } from './auth-result';
import { PendingLoginOrg } from './pending-login-org';
import { SessionApi } from './session-api';
import { SessionRefresh } from './session-refresh';
import { SessionStore } from './session-store';

export interface SessionExchangeResult {
  /** The org asks for another primary factor than the one that was used. */
  readonly needsPrimary: boolean;
  readonly needsMfa: boolean;
}

/** Moves the session between the orgs of the person, when they ask for it and after each sign-in. */
@Service()
export class OrgExchange {
  private readonly store = inject(SessionStore);
  private readonly api = inject(SessionApi);
  private readonly refresh = inject(SessionRefresh);
  private readonly logger = inject(LoggerService);

  /** Only the newest exchange may change the session. */
  private activeOrgId: string | undefined;

  /**
   * Nothing when it was cancelled, or overtaken by another one. Where the org asks for another way in, the
   * former session stands: whoever turns back still needs it.
   */
  readonly exchangeSession = async (orgId: string): Promise<SessionExchangeResult | undefined> => {
    const result = await this.requestExchange(orgId);
    if (result && !result.session_token) {
      this.cancelActiveExchange();
      return { needsPrimary: true, needsMfa: false };
    }
    return result && { needsPrimary: false, needsMfa: applyAuthResult(this.store, result) };
  };

  /** A refused token may only have been too old: the exchange begins once more with a new one. */
  private async requestExchange(orgId: string, refused?: string): Promise<AuthStateResponse | undefined> {
    this.activeOrgId = orgId;
    await this.refresh.settled();
    await this.refresh.ensureValidToken(refused);
    const sessionToken = this.store.sessionToken();
    if (this.activeOrgId !== orgId) {
      return undefined;
    }
    if (!sessionToken || !orgId) {
      throw new Error('No Session Token or Organization ID provided for session exchange');
    }
    this.store.hold({ isExchangingSession: true });
    try {
      const result = await this.api.exchangeSessionToken(orgId, sessionToken);
      if (this.activeOrgId !== orgId) {
        return undefined;
      }
      if (this.store.sessionToken() !== sessionToken) {
        this.cancelActiveExchange();
        return undefined;
      }
      this.activeOrgId = undefined;
      return result;
    } catch (error) {
      if (this.activeOrgId !== orgId) {
        return rethrowAuthError(error);
      }
      if (isHttpErrorResponse(error) && error.status === 401 && !refused) {
        this.store.hold({ isExchangingSession: false });
        return this.requestExchange(orgId, sessionToken);
      }
      this.cancelActiveExchange();
      return rethrowAuthError(error);
    }
  }

  readonly cancelActiveExchange = (): void => {
    this.activeOrgId = undefined;
    this.store.hold({ isExchangingSession: false, isSwitchingToGuestOrg: false });
  };

  /**
   * Applies the answer of a sign-in; answers whether a second factor is outstanding. Without one the session
   * goes on to the org that the person was on the way to, or used last; a second factor holds this back.
   */
  readonly updateAuthState = (result: AuthStateResponse, stayInOrg = false, isFreshLogin = true): boolean => {
    if (isFreshLogin) {
      this.store.hold({ isLoggingIn: true });
    }
    const pendingOrgId = stayInOrg ? undefined : PendingLoginOrg.peek()?.orgId;
    const target = stayInOrg ? undefined : orgToSwitchTo(result, pendingOrgId);
    const needsMfa = applyAuthResult(this.store, result, target !== undefined);
    if (needsMfa) {
      return true;
    }
    if (pendingOrgId) {
      PendingLoginOrg.clear();
    }
    if (target) {
      setTimeout(() => void this.switchTo(target));
    }
    return false;
  };

  private async switchTo(orgId: string): Promise<void> {
    try {
      const result = await this.requestExchange(orgId);
      if (result?.session_token) {
        applyAuthResult(this.store, result);
      } else if (result) {
        // That org asks for another way in. The person is signed in where they are, and stays there.
        this.cancelActiveExchange();
      }
    } catch (error) {
      this.logger.warn('[StytchAuthService] Exchange to pending login org failed', error);
      this.cancelActiveExchange();
    }
  }
}
