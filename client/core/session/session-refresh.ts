import { HttpErrorResponse } from '@angular/common/http';
import { Injector, Service, inject } from '@angular/core';

import { ServiceBus } from '../bus/service-bus';
import { ElectronServiceBus } from '../desktop-bridge/electron-service-bus';
import { LoggerService } from '../logging/logger.service';
import { ErrorUtils } from '../utils/error-utils';
import { waitUntil } from '../utils/async/wait-until';
import { BrowserWindowService } from '../window/browser-window.service';
import { applyAuthResult } from './auth-result';
import { GraceRetries } from './grace-retries';
import { SessionApi } from './session-api';
import { SessionStore } from './session-store';
import { SignOut } from './sign-out';

const LOOP_INTERVAL_MS = 45_000;
const ABOUT_TO_EXPIRE_S = 300;
const SERVICE_CHECK_MS = 5000;
const MAX_EXCHANGE_WAIT_MS = 10_000;

/** Renews the page's session token in time. Everybody who needs a new one shares the refresh that runs. */
@Service()
export class SessionRefresh {
  private readonly store = inject(SessionStore);
  private readonly api = inject(SessionApi);
  private readonly graceRetries = inject(GraceRetries);
  private readonly signOut = inject(SignOut);
  private readonly browserWindow = inject(BrowserWindowService);
  private readonly desktop = inject(ElectronServiceBus);
  private readonly bus = inject(ServiceBus);
  private readonly logger = inject(LoggerService);
  private readonly injector = inject(Injector);

  private inFlight: { readonly refreshToken: string; readonly verdict: Promise<boolean> } | undefined;
  private loop: ReturnType<typeof setInterval> | undefined;

  /**
   * Resolves to whether a second factor is missing. `force` renews the token even while the screen is locked.
   */
  readonly refreshSession = (refreshToken: string, force = false): Promise<boolean> => {
    if (this.inFlight?.refreshToken === refreshToken) {
      this.logger.debug('[StytchAuthService] Coalescing concurrent refresh into in-flight request');
      return this.inFlight.verdict;
    }
    const verdict = this.renewAfter(this.inFlight?.verdict, refreshToken, force).finally(() => {
      if (this.inFlight?.verdict === verdict) {
        this.inFlight = undefined;
      }
    });
    this.inFlight = { refreshToken, verdict };
    return verdict;
  };

  readonly updateSession = async (): Promise<boolean | undefined> => {
    const refreshToken = this.store.refreshToken();
    if (!refreshToken) {
      this.logger.error('[StytchAuthService] No refresh token available to update session');
      return undefined;
    }
    return this.refreshSession(refreshToken);
  };

  readonly tryRefreshSession = async (): Promise<void> => {
    const refreshToken = this.store.refreshToken();
    if (refreshToken) {
      await this.refreshSession(refreshToken);
    }
  };

  /** Renews the stored session. A network failure while the page starts must not end it. */
  async resume(refreshToken: string): Promise<void> {
    try {
      await this.refreshSession(refreshToken);
    } catch (error) {
      this.logger.debug('[StytchAuthService] Cached session could not be refreshed', error);
      if (this.store.holdsSessionOf(refreshToken)) {
        this.retryWithinGrace(refreshToken);
        this.initializeRefreshLoop();
        await this.renewAtFirstAnswer(refreshToken);
      }
    }
  }

  /**
   * Renews the session token if necessary, and resolves to whether a valid one is held. `refusedToken` counts
   * as invalid even if it hasn't expired by the local clock.
   */
  readonly ensureValidToken = async (refusedToken?: string): Promise<boolean> => {
    const isValid = () => this.store.sessionToken() !== refusedToken && !this.store.isTokenExpired();
    if (isValid()) {
      return true;
    }
    const isIdle = () => !this.store.isExchangingSession();
    if ((await waitUntil(isIdle, MAX_EXCHANGE_WAIT_MS, this.injector)) && !isValid()) {
      await this.tryRefreshSession().catch(() => undefined);
    }
    return isValid();
  };

  /** Resolves when no refresh is under way any more, however it has ended. */
  async settled(): Promise<void> {
    await this.inFlight?.verdict.catch(() => undefined);
  }

  readonly initializeRefreshLoop = (): void => {
    this.loop ??= setInterval(() => this.refreshWhenDue(), LOOP_INTERVAL_MS);
  };

  readonly clearRefreshLoop = (): void => {
    if (this.loop !== undefined) {
      this.logger.debug('[StytchAuthService] Clearing refresh loop');
      clearInterval(this.loop);
      this.loop = undefined;
    }
  };

  /**
   * Renews the session as soon as the service answers. The other retries grow rare, though the service may only be
   * missing until the computer has its VPN. The page doesn't count as offline meanwhile, so that it goes on loading.
   */
  private async renewAtFirstAnswer(refreshToken: string): Promise<void> {
    const isAwaited = () => this.store.holdsSessionOf(refreshToken) && !this.store.hasTriedToAuthenticate();
    do {
      await new Promise((resolve) => setTimeout(resolve, SERVICE_CHECK_MS));
    } while (isAwaited() && !(await this.browserWindow.pingApi()));
    if (isAwaited()) {
      await this.refreshSession(refreshToken).catch(() => undefined);
    }
  }

  private refreshWhenDue(): void {
    // A stored session is also due while the service hasn't confirmed it yet, even after a long outage.
    const isDue =
      this.store.sessionToken() &&
      (!this.store.hasTriedToAuthenticate() || this.store.isTokenExpired(ABOUT_TO_EXPIRE_S));
    if (isDue && this.browserWindow.isOnline()) {
      this.tryRefreshSession().catch(() => undefined);
    }
  }

  /**
   * Waits for the previous refresh. It may belong to a session that was left, and its answer would otherwise
   * replace the new one's.
   */
  private async renewAfter(
    previous: Promise<boolean> | undefined,
    refreshToken: string,
    force: boolean,
  ): Promise<boolean> {
    await previous?.catch(() => undefined);
    await this.checkThatItCanWork(force);
    this.store.hold({ isExchangingSession: true });
    try {
      const result = await this.api.authenticate(refreshToken);
      this.requireHeld(refreshToken);
      this.graceRetries.stop();
      const { connectedUserId, guestOrgId } = this.store;
      if (!guestOrgId() || result.halvio_connected_org_id) {
        return applyAuthResult(this.store, result);
      }
      // The visit to the connected org has ended, perhaps while the computer slept and missed the event. The page
      // belongs to that org until it has left.
      const needsFactor = applyAuthResult(this.store, {
        ...result,
        halvio_connected_user_id: connectedUserId(),
        halvio_connected_org_id: guestOrgId(),
      });
      this.bus.publish('VisitEnded');
      return needsFactor;
    } catch (error) {
      this.requireHeld(refreshToken);
      throw this.judged(error, refreshToken);
    } finally {
      this.store.hold({ isExchangingSession: false });
    }
  }

  private requireHeld(refreshToken: string): void {
    if (!this.store.holdsSessionOf(refreshToken)) {
      throw new Error('The session has changed meanwhile');
    }
  }

  private async checkThatItCanWork(force: boolean): Promise<void> {
    const skip = (reason: string, log = `${reason}, skipping session refresh`) => {
      this.logger.debug(`[StytchAuthService] ${log}`);
      throw new Error(reason);
    };
    if (!force && (this.desktop.isSuspended() || this.desktop.isLocked())) {
      skip('App is suspended or locked', 'Electron app is suspended or locked, skipping session refresh');
    }
    if (!this.browserWindow.isOnline()) {
      skip('Browser is offline');
    }
    if (!(await this.browserWindow.pingApi())) {
      skip('API is not responsive');
    }
    if (this.store.isExchangingSession()) {
      skip('Already exchanging session token', 'Already exchanging session token, skipping new exchange');
    }
  }

  /** Turns a failure into an error. A refusal ends the session, a failure of the network doesn't. */
  private judged(error: unknown, refreshToken: string): Error {
    const { status, error: body } = error instanceof HttpErrorResponse ? error : { status: 0, error };
    const message = ErrorUtils.extractErrorMessage(body);
    this.logger.error('[StytchAuthService] Failed to refresh token: ', message);
    if ([0, 408, 429].includes(status) || status >= 500) {
      this.logger.error('[StytchAuthService] Network error while refreshing token');
      this.retryWithinGrace(refreshToken);
      return new Error('Failed to refresh token due to network issues');
    }
    if (status === 401) {
      this.logger.warn('401 on token refresh endpoint, logging out.');
    }
    this.signOut.expire();
    return new Error(message);
  }

  private retryWithinGrace(refreshToken: string): void {
    this.graceRetries.start(refreshToken, (isLast) => this.refreshSession(refreshToken, isLast));
  }
}
