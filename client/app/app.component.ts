import { Location } from '@angular/common';
import { Component, DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router, RouterOutlet } from '@angular/router';
import { filter } from 'rxjs';

import { AuthFacade } from '@client/core/auth/auth.facade';
import '@client/core/bus/core-bus-events';
import { ServiceBus } from '@client/core/bus/service-bus';
import { DeepLinkService } from '@client/core/desktop-bridge/deep-link.service';
import { DesktopCommands } from '@client/core/desktop-bridge/desktop-commands';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { isEmbeddedPage } from '@client/core/environment/embedded-page';
import { EntityStateHelper } from '@client/core/facade/entity-state-helper';
import { Feedback } from '@client/core/feedback/feedback';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { LoggerService } from '@client/core/logging/logger.service';
import { PerfLogger } from '@client/core/logging/perf-logger';
import { isCallPage, pageRoute } from '@client/core/router-state/page-route';
import { GlobalShortcutService } from '@client/core/shortcuts/global-shortcut.service';
import { ServerEvents } from '@client/core/socket/server-events';
import { WebSocketService } from '@client/core/socket/web-socket.service';
import { SoundNotificationService } from '@client/core/sounds/sound-notification.service';
import { drawNewPages } from '@client/core/window/draw-new-pages';
import { focusPressedControls } from '@client/core/window/focus-pressed-controls';
import { ignoreDroppedFiles } from '@client/core/window/ignore-dropped-files';
import { WritingGate } from '@client/core/window/writing-gate';
import { ThemeService } from '@client/ui-kit/theme/theme.service';

import { forgetUnsentTexts } from './forget-unsent-texts';
import { logPageAbilities } from './page-abilities';
import { SignInNavigation } from './sign-in-navigation';
import { StartLook } from './start-look';
import { TitleBarComponent } from './title-bar/title-bar.component';
import { WindowMenuComponent } from './title-bar/window-menu.component';

const ABILITIES_DELAY_MS = 10_000;

/** Root of every page of the client. It starts everything that lives as long as the page. */
@Component({
  selector: 'app-root',
  imports: [RouterOutlet, TitleBarComponent, WindowMenuComponent],
  template: `
    @if (isDesktop) {
      @defer (on immediate) {
        <halvio-title-bar />
        <halvio-window-menu />
      }
    }
    <router-outlet />
  `,
})
export class AppComponent {
  private readonly auth = inject(AuthFacade);
  private readonly logger = inject(LoggerService);
  protected readonly isDesktop = inject(ElectronServiceBus).isElectronApp;
  private readonly documentation = inject(LocationConfigService).documentationLocation;

  constructor() {
    inject(PerfLogger);
    inject(SignInNavigation);
    inject(StartLook);
    const location = inject(Location);
    const theme = inject(ThemeService);
    if (isCallPage(pageRoute(location))) {
      theme.forceFamily('magpie');
    }
    forgetUnsentTexts();
    ignoreDroppedFiles();
    focusPressedControls();
    inject(WritingGate).install();
    drawNewPages();
    inject(WebSocketService).init();
    EntityStateHelper.registerNotificationService(inject(Feedback));
    this.logger.debug('[App] Registering app audio for sound notifications');
    inject(SoundNotificationService).registerAudio();
    if (this.isDesktop) {
      inject(DeepLinkService).init();
      inject(DesktopCommands).listen();
    } else if (!isEmbeddedPage) {
      // Inside another site the keys belong to that site.
      inject(GlobalShortcutService).listenForShortcuts();
    }

    inject(Router)
      .events.pipe(
        filter((event) => event instanceof NavigationEnd),
        takeUntilDestroyed(),
      )
      .subscribe(() =>
        // Logged without the query, which contains tokens on sign-in pages.
        this.logger.debug(`[AppComponent] Router event triggered, current route: ${pageRoute(location)}`),
      );
    this.listen();
    // Creating a WebGL context blocks the page for a moment, so it waits until the chat is there.
    const timer = setTimeout(() => logPageAbilities(this.logger), ABILITIES_DELAY_MS);
    inject(DestroyRef).onDestroy(() => clearTimeout(timer));
  }

  private listen(): void {
    inject(ServiceBus)
      .on('OpenDocumentation')
      .pipe(takeUntilDestroyed())
      .subscribe(() => window.open(this.documentation, '_blank', 'noopener'));
    inject(ServerEvents).on({
      ScopedRoleSet: ({ scope }) => this.auth.loadUserScopedRoles(scope),
      ScopedRoleRemoved: ({ scope }) => {
        this.auth.removeScopedPermission(scope);
        return this.auth.loadUserScopedRoles(scope);
      },
    });
  }
}
