import { CdkMenuBar, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { Location } from '@angular/common';
import { Component, ViewEncapsulation, computed, inject } from '@angular/core';

import { DesktopCommands } from '@client/core/desktop-bridge/desktop-commands';
import { EditTarget } from '@client/core/desktop-bridge/edit-target';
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
 * The title bar of the desktop app, whose windows have no frame: it moves the window and holds menus, history
 * and buttons. On macOS the system draws the buttons and has the menus, so only the history and an area to
 * drag by are left.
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
  // The bar's styles also make room for it on the page.
  encapsulation: ViewEncapsulation.None,
  host: { role: 'banner', '[class.mac-titlebar]': 'desktop.isMacElectronApp()' },
})
export class TitleBarComponent {
  protected readonly desktop = inject(ElectronServiceBus);
  protected readonly layout = inject(AppShellService);
  private readonly commands = inject(DesktopCommands);
  private readonly editTarget = inject(EditTarget);

  protected readonly isCall = isCallPage(pageRoute(inject(Location)));
  protected readonly windowButtons = [
    { label: 'Minimize', icon: TitleBar_Minimize, press: () => this.desktop.minimizeWindow() },
    { label: 'Maximize', icon: TitleBar_Maximize, press: () => this.desktop.maximizeWindow() },
    { label: 'Close', icon: TitleBar_Close, press: () => this.desktop.closeWindow() },
  ];

  /** On macOS the history stands above the left bar, and is hidden with it. */
  protected readonly isHistoryVisible = computed(
    () => (!this.layout.leftBarCollapsed() || this.layout.leftBarFloating()) && !this.layout.leftBarPinning(),
  );

  protected handleMenuAction({ action, value }: AppMenuEntry): void {
    // The closing menu leaves the focus in the title bar. Whoever was typing goes on where they were.
    queueMicrotask(() => {
      this.editTarget.takeFocusBack();
      if (action === 'set-log-level') {
        this.desktop.setLogLevel(value as LogLevel);
      } else if (action) {
        this.commands.handleMenuAction(action);
      }
    });
  }
}
