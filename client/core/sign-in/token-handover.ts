import { Service, inject } from '@angular/core';

import { AuthStateResponse } from '@common/protocol/auth-records';

import { TRUSTED_LOGINS_KEY } from '../api/trusted-api';
import { LoggerService } from '../logging/logger.service';
import { explained } from '../session/auth-errors';
import { OrgExchange } from '../session/org-exchange';
import { SessionApi } from '../session/session-api';
import { SessionRefresh } from '../session/session-refresh';
import { SessionStore } from '../session/session-store';
import { BrowserStorageService } from '../storage/browser-storage.service';

/** Takes over a session that was opened in the browser, in the desktop app or in an embedding page. */
@Service()
export class TokenHandover {
  private readonly api = inject(SessionApi);
  private readonly store = inject(SessionStore);
  private readonly refresh = inject(SessionRefresh);
  private readonly orgExchange = inject(OrgExchange);
  private readonly logger = inject(LoggerService);

  /** Takes over a session that the browser has signed in for this desktop app. */
  readonly initElectronSession = async (
    refreshToken: string,
    sessionToken: string,
    trustedLogins: string,
  ): Promise<void> => {
    const former = {
      sessionToken: this.store.sessionToken(),
      refreshToken: this.store.refreshToken(),
      hasTriedToAuthenticate: this.store.hasTriedToAuthenticate(),
    };
    this.store.hold({ sessionToken, refreshToken, hasTriedToAuthenticate: false });
    try {
      const result = await explained(this.api.takeOver(refreshToken));
      this.orgExchange.updateAuthState(result);
      if (!result.halvio_mfa_required) {
        this.store.hold({ mfaConfig: undefined });
      }
    } catch (error) {
      if (this.store.sessionToken() === sessionToken) {
        this.store.hold(former);
      }
      throw error;
    }
    if (trustedLogins) {
      BrowserStorageService.setLocalStorageItem(TRUSTED_LOGINS_KEY, trustedLogins);
    }
  };

  /** Finds out whom these tokens would sign in, without changing the session. */
  readonly lookUpSession = (refreshToken: string, sessionToken: string): Promise<AuthStateResponse> =>
    explained(this.api.authenticate(refreshToken, sessionToken));

  /** Takes over tokens with which the desktop app has sent the person to the browser to switch orgs. */
  readonly registerNewAuthToken = (sessionToken: string, refreshToken: string): Promise<boolean> => {
    this.store.clearStorageValues();
    this.store.hold({ sessionToken, refreshToken });
    return this.refresh.refreshSession(refreshToken);
  };

  /** Takes over the tokens of an embedding page. Resolves to whether they can be used. */
  readonly setExternalToken = async (
    sessionToken: string | undefined,
    refreshToken: string | undefined,
    skipRefresh = false,
  ): Promise<boolean> => {
    if (!sessionToken) {
      this.logger.error('[StytchAuthService] No session token provided to setExternalToken');
      return false;
    }
    this.store.hold({ sessionToken, ...(refreshToken && { refreshToken }), hasTriedToAuthenticate: false });
    if (!skipRefresh && refreshToken) {
      try {
        if (await this.refresh.refreshSession(refreshToken)) {
          this.logger.warn(
            '[StytchAuthService] MFA required for external token - embedded context cannot handle MFA',
          );
          return false;
        }
      } catch (error) {
        this.logger.error('[StytchAuthService] Failed to refresh external token:', error);
        return false;
      }
    }
    this.store.hold({ hasTriedToRefreshToken: true });
    return true;
  };
}
