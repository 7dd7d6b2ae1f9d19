import { Location } from '@angular/common';
import { Service, effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';

import { AuthMember } from '@common/protocol/auth-records';

import { ElectronServiceBus } from '../desktop-bridge/electron-service-bus';
import { EmbeddedPage } from '../environment/embedded-page';
import { WindowToken } from '../environment/window-token';
import { LoggerService } from '../logging/logger.service';
import { isCallPage, pageRoute } from '../router-state/page-route';
import { Returns } from '../socket/returns';
import { BrowserStorageService } from '../storage/browser-storage.service';
import { ErrorUtils } from '../utils/error-utils';
import { BrowserWindowService } from '../window/browser-window.service';
import { embedPopupContext } from './auth-context';
import { SessionRefresh } from './session-refresh';
import { MEMBER_STORAGE_KEY, SessionStore, isSamePerson } from './session-store';
import { SignOut } from './sign-out';

const BACK_ONLINE_DELAY_MS = 200;

/** Pages that outside apps return to after they have been connected. */
const AUTH_INERT_SETTINGS_PATTERN = /\/settings\/(connectedApps|integrations\/[^/]+)\/?$/;

/** Pages that begin a new sign-in, so that a stored session must not be resumed. */
const FRESH_START_ROUTES = [
  'registration-authenticate',
  'reset-password-authenticate',
  'external-connection-authenticate',
  'oauth-authenticate',
  'sso-authenticate',
  'electron-exchange-session',
  'signup',
];

/**
 * Whether the page leaves the stored session alone, as call windows and the return pages of outside apps do.
 */
export function isAuthInert(route: string): boolean {
  return isCallPage(route) || AUTH_INERT_SETTINGS_PATTERN.test(route);
}

/** Resumes the stored session when the page starts, and takes it through outages and other tabs' sign-ins. */
@Service()
export class SessionLifecycle {
  private readonly store = inject(SessionStore);
  private readonly refresh = inject(SessionRefresh);
  private readonly signOut = inject(SignOut);
  private readonly browserWindow = inject(BrowserWindowService);
  private readonly desktop = inject(ElectronServiceBus);
  private readonly returns = inject(Returns);
  private readonly logger = inject(LoggerService);

  constructor() {
    const location = inject(Location);
    const route = pageRoute(location);
    if (isAuthInert(route)) {
      return;
    }
    const popupContext = embedPopupContext(new URLSearchParams(location.path().split('?')[1]));
    if (popupContext) {
      this.store.registerAuthContext(popupContext);
      this.store.hold({ hasTriedToRefreshToken: true });
      return;
    }
    if (!inject(EmbeddedPage)) {
      const page = inject(WindowToken);
      fromEvent<StorageEvent>(page, 'storage')
        .pipe(takeUntilDestroyed())
        .subscribe((event) => this.followOtherTabs(event));
      // A link that somebody opens in a new tab has to lead to the org where they are.
      fromEvent(page, 'focus')
        .pipe(takeUntilDestroyed())
        .subscribe(() => this.store.offerToNewPages());
    }
    if (FRESH_START_ROUTES.some((start) => route.includes(start))) {
      this.store.beginAnew();
    } else {
      this.store.restore();
    }
    this.resume();
    effect((onCleanup) => {
      const timer = this.followConnection();
      onCleanup(() => clearTimeout(timer));
    });
  }

  private resume(): void {
    const { session, user, sessionToken, refreshToken } = this.store;
    const token = session() && user() && sessionToken() && refreshToken();
    if (token) {
      // The request goes out before the browser parses the chat's code, which takes a while.
      queueMicrotask(() => void this.refresh.resume(token));
    } else {
      this.store.hold({ hasTriedToRefreshToken: true });
    }
  }

  private followConnection(): ReturnType<typeof setTimeout> | undefined {
    const isAwake = !this.desktop.isSuspended() && !this.desktop.isLocked();
    if (!this.browserWindow.isOnline()) {
      untracked(() => {
        this.store.hold({ hasGoneOffline: true });
        this.refresh.clearRefreshLoop();
      });
      return undefined;
    }
    return this.store.hasGoneOffline() && isAwake
      ? setTimeout(() => void this.comeBackOnline(), BACK_ONLINE_DELAY_MS)
      : undefined;
  }

  private async comeBackOnline(): Promise<void> {
    if (!this.store.sessionToken()) {
      // Nobody is signed in, so there is no data to bring up to date.
      this.store.hold({ hasGoneOffline: false });
      return;
    }
    this.logger.debug('[StytchAuthService] Browser is back online, updating session');
    if (this.store.isExchangingSession()) {
      this.logger.debug('[StytchAuthService] Already exchanging session token, skipping session refresh');
      return;
    }
    try {
      await this.refresh.updateSession();
    } catch (error) {
      // `hasGoneOffline` stays set, so that the next change of the connection tries again.
      this.logger.warn(
        '[StytchAuthService] Session update after coming back online failed',
        ErrorUtils.extractErrorMessage((error as Error).message),
      );
      this.refresh.initializeRefreshLoop();
      return;
    }
    if (!this.browserWindow.isOnline()) {
      // The connection is gone again; the next return does the rest.
      return;
    }
    this.store.hold({ hasGoneOffline: false });
    this.refresh.initializeRefreshLoop();
    this.returns.ofNetwork();
  }

  private followOtherTabs({ key, oldValue, newValue }: StorageEvent): void {
    const isMember = key === BrowserStorageService.getStorageKey(MEMBER_STORAGE_KEY);
    if (!isMember || !this.store.sharesSession()) {
      return;
    }
    const member = memberIn(newValue);
    const own = this.store.user();
    const hasChanged = member?.member_id !== memberIn(oldValue)?.member_id;
    // In another org the same person is another member. This page then goes on in its own.
    if (hasChanged && member?.member_id !== own?.member_id && !isSamePerson(member, own)) {
      this.logger.warn('[StytchAuthService] User changed in another tab, logging out');
      this.signOut.leaveToOtherTab(!member);
    }
  }
}

function memberIn(json: string | null): AuthMember | undefined {
  try {
    return (JSON.parse(json ?? 'null') as AuthMember | null) ?? undefined;
  } catch {
    return undefined;
  }
}
