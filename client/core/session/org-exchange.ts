import { Service, inject } from '@angular/core';

import { AuthStateResponse } from '@common/protocol/auth-records';

import { isHttpErrorResponse } from '../http/http-errors';
import { LoggerService } from '../logging/logger.service';
import { rethrowAuthError } from './auth-errors';
import { applyAuthResult, orgToSwitchTo } from './auth-result';
import { PendingLoginOrg } from './pending-login-org';
import { SessionApi } from './session-api';
import { SessionRefresh } from './session-refresh';
import { SessionStore } from './session-store';

export interface SessionExchangeResult {
  /** The org requires another primary factor than the one that was used. */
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

  /** The org of the newest exchange. Answers of older ones are ignored. */
  private activeOrgId: string | undefined;

  /**
   * Takes the session to another org. Resolves to nothing if it was cancelled or a newer exchange has begun.
   * If the org requires another primary factor, the old session stays, because the person may turn back.
   */
  readonly exchangeSession = async (orgId: string): Promise<SessionExchangeResult | undefined> => {
    const result = await this.requestExchange(orgId);
    if (result && !result.session_token) {
      this.cancelActiveExchange();
      return { needsPrimary: true, needsMfa: false };
    }
    return result && { needsPrimary: false, needsMfa: applyAuthResult(this.store, result) };
  };

  /**
   * Asks for the session in an org. If the token is refused, it may only have been too old: the request is
   * sent once more with a new one.
   */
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
   * Applies the answer of a sign-in and returns whether a second factor is missing. If not, the session goes
   * on to the org that the person was on the way to, or used last.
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
        // The org requires another primary factor: the person stays signed in where they are.
        this.cancelActiveExchange();
      }
    } catch (error) {
      this.logger.warn('[StytchAuthService] Exchange to pending login org failed', error);
      this.cancelActiveExchange();
    }
  }
}
