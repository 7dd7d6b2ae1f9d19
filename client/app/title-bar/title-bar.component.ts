import { CdkMenuBar, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { Location } from '@angular/common';
import { Component, ViewEncapsulation, inject } from '@angular/core';

import { DesktopCommands } from '@client/core/desktop-bridge/desktop-commands';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { isCallPage, pageRoute } from '@client/core/router-state/page-route';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { TitleBar_Close } from '@client/ui-kit/icons/generated/TitleBar_Close';
import { TitleBar_Maximize } from '@client/ui-kit/icons/generated/TitleBar_Maximize';
import { TitleBar_Minimize } from '@client/ui-kit/icons/generated/TitleBar_Minimize';
import type { LogLevel } from '@common/desktop/desktop-bridge';
import type { AppMenuEntry } from '@common/menu/app-menu';

import { AppMenuComponent } from './app-menu.component';

/**
 * The desktop app's windows have no frame: this bar moves them and has their menus and buttons. macOS draws its
 * own buttons over the page, so there only a strip to drag by is left.
 */
@Component({
  selector: 'halvio-title-bar',
  imports: [AppMenuComponent, ButtonComponent, CdkMenuBar, CdkMenuItem, CdkMenuTrigger],
  templateUrl: './title-bar.component.html',
  styleUrl: './title-bar.component.scss',
  // It also makes room for itself on the page.
  encapsulation: ViewEncapsulation.None,
  host: { '[class.mac-titlebar]': 'desktop.isMacElectronApp()' },
})
export class TitleBarComponent {
  protected readonly desktop = inject(ElectronServiceBus);
  private readonly commands = inject(DesktopCommands);

  protected readonly isCall = isCallPage(pageRoute(inject(Location)));
  protected readonly icons = { TitleBar_Close, TitleBar_Maximize, TitleBar_Minimize };

  protected handleMenuAction({ action, value }: AppMenuEntry): void {
    if (action === 'set-log-level') {
      this.desktop.setLogLevel(value as LogLevel);
    } else if (action) {
      this.commands.handleMenuAction(action);
    }
  }
}
