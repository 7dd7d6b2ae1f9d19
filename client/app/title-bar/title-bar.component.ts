import { CdkMenuBar, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { Location } from '@angular/common';
import { Component, ViewEncapsulation, computed, inject } from '@angular/core';

import { DesktopCommands } from '@client/core/desktop-bridge/desktop-commands';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { isCallPage, pageRoute } from '@client/core/router-state/page-route';
import { AppShellService } from '@client/core/shell-state/app-shell.service';
import { NavPortalOutletDirective } from '@client/core/shell-state/nav-portal-outlet.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { TitleBar_Close } from '@client/ui-kit/icons/generated/TitleBar_Close';
import { TitleBar_Maximize } from '@client/ui-kit/icons/generated/TitleBar_Maximize';
import { TitleBar_Minimize } from '@client/ui-kit/icons/generated/TitleBar_Minimize';
import { FadeComponent } from '@client/ui-kit/motion/fade.component';
import type { LogLevel } from '@common/desktop/desktop-bridge';
import type { AppMenuEntry } from '@common/menu/app-menu';

import { AppMenuComponent } from './app-menu.component';

/**
 * The desktop app's windows have no frame: this bar moves them and has their menus, history and buttons. macOS
 * draws its own buttons over the page, so there only a strip to drag by and the history are left.
 */
@Component({
  selector: 'halvio-title-bar',
  imports: [
    AppMenuComponent,
    ButtonComponent,
    CdkMenuBar,
    CdkMenuItem,
    CdkMenuTrigger,
    FadeComponent,
    NavPortalOutletDirective,
  ],
  templateUrl: './title-bar.component.html',
  styleUrl: './title-bar.component.scss',
  // It also makes room for itself on the page.
  encapsulation: ViewEncapsulation.None,
  host: { role: 'banner', '[class.mac-titlebar]': 'desktop.isMacElectronApp()' },
})
export class TitleBarComponent {
  protected readonly desktop = inject(ElectronServiceBus);
  protected readonly layout = inject(AppShellService);
  private readonly commands = inject(DesktopCommands);

  protected readonly isCall = isCallPage(pageRoute(inject(Location)));
  protected readonly windowButtons = [
    { label: 'Minimize', icon: TitleBar_Minimize, press: () => this.desktop.minimizeWindow() },
    { label: 'Maximize', icon: TitleBar_Maximize, press: () => this.desktop.maximizeWindow() },
    { label: 'Close', icon: TitleBar_Close, press: () => this.desktop.closeWindow() },
  ];

  /** On macOS it stands over the left bar, and goes with it. */
  protected readonly isHistoryVisible = computed(
    () => (!this.layout.leftBarCollapsed() || this.layout.leftBarFloating()) && !this.layout.leftBarPinning(),
  );

  protected handleMenuAction({ action, value }: AppMenuEntry): void {
    if (action === 'set-log-level') {
      this.desktop.setLogLevel(value as LogLevel);
    } else if (action) {
      this.commands.handleMenuAction(action);
    }
  }
}
