import { Service, effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRouteSnapshot, NavigationEnd, Router } from '@angular/router';
import { filter } from 'rxjs';

import { isUserAuthenticated } from '@client/core/auth/is-user-authenticated.guard';
import '@client/core/bus/core-bus-events';
import { BusEventName, ServiceBus } from '@client/core/bus/service-bus';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { LoggerService } from '@client/core/logging/logger.service';
import { WritingGate } from '@client/core/window/writing-gate';

/** The pages that end a sign-in for another program: the desktop app, an embed or a preview build. */
const RESULT_PAGES = {
  PRAuthCompleted: '/return-to-pr',
  ElectronAuthCompleted: '/return-to-electron',
  EmbedPopupAuthCompleted: '/return-to-embed',
  FailedToAuthenticate: '/auth-error',
} as const satisfies Partial<Record<BusEventName, string>>;

const TAKE_OVER_PAGES = ['login', 'exchange-session/:orgId'];

/** Moves the page on when a sign-in completes and back to the sign-in page after a log-out. */
@Service()
export class SignInNavigation {
  private readonly router = inject(Router);
  private readonly logger = inject(LoggerService);
  private readonly desktop = inject(ElectronServiceBus);
  private readonly writing = inject(WritingGate);

  constructor() {
    const bus = inject(ServiceBus);
    bus
      .on('TokenReceived')
      .pipe(takeUntilDestroyed())
      .subscribe((route) => this.onSignedIn(route));
    bus
      .on('Logout')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.onLogout());
    for (const [event, page] of Object.entries(RESULT_PAGES)) {
      bus
        .on(event as keyof typeof RESULT_PAGES)
        .pipe(takeUntilDestroyed())
        .subscribe(() => void this.router.navigateByUrl(page));
    }
    effect(() => {
      if (this.desktop.authInfo()) {
        untracked(() => this.dropStraySignIn());
      }
    });
    this.router.events
      .pipe(
        filter((event) => event instanceof NavigationEnd),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.dropStraySignIn());
  }

  /**
   * Leaves a sign-in page for the next route. Other pages stay, and the page that switches orgs goes on by
   * itself.
   */
  private onSignedIn(nextRoute: string): void {
    const page = this.topLevelRoute();
    const redirects = page?.data['redirectOnLogin'] === true;
    this.logger.debug(`[App] Token received, should redirect to ${nextRoute} - ${redirects}`);
    if (redirects && !page?.routeConfig?.path?.includes('exchange-session')) {
      this.writing.leadOn();
      // Going back mustn't begin the sign-in anew.
      void this.router.navigateByUrl(nextRoute, { replaceUrl: true });
    }
  }

  private onLogout(): void {
    this.logger.error('[App] logging out');
    if (this.topLevelRoute()?.routeConfig?.canActivate?.includes(isUserAuthenticated)) {
      void this.router.navigateByUrl('/login');
    }
  }

  /** Drops a sign-in that came with a link to any other page: only sign-in pages may replace a session. */
  private dropStraySignIn(): void {
    const page = this.topLevelRoute();
    if (page && !TAKE_OVER_PAGES.includes(page.routeConfig?.path ?? '')) {
      this.desktop.clearAuthInfo();
    }
  }

  private topLevelRoute(): ActivatedRouteSnapshot | null {
    return this.router.routerState.snapshot.root.firstChild;
  }
}
