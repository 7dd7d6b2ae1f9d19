import { Component, DOCUMENT, computed, effect, inject, linkedSignal, signal } from '@angular/core';

import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { WindowToken } from '@client/core/environment/window-token';
import { WebSocketService } from '@client/core/socket/web-socket.service';
import { BrowserWindowService } from '@client/core/window/browser-window.service';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Close_Medium, IconComponent, NoConnection_Duotone, Update_Duotone } from '@client/ui-kit/icons';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

import { AppUpdate } from './app-update.service';

/** The strip above everything: a new version waits, or the connection is lost. Without news it has no height. */
@Component({
  selector: 'halvio-shell-banner',
  imports: [ButtonComponent, IconComponent, LoaderComponent],
  template: `
    <div class="clip">
      <div class="strip" role="status">
        @if (showsUpdate()) {
          <vyn-icon [icon]="icons.Update_Duotone" />
          <span>A new version of Halvio is available</span>
          <button class="vyn-button vyn-tertiary small-button" (click)="update.quitAndInstallUpdate()">
            {{ isDesktop ? 'Update' : 'Refresh' }}
          </button>
          <button
            class="vyn-button vyn-tertiary small-button close"
            aria-label="Dismiss"
            [icon]="icons.Close_Medium"
            (click)="showsUpdate.set(false)"
          ></button>
        } @else if (!isConnected()) {
          <vyn-icon [icon]="icons.NoConnection_Duotone" />
          <span>Having trouble connecting</span>
          <button
            class="vyn-button vyn-tertiary small-button"
            [attr.aria-busy]="isAsking() || null"
            (click)="refresh()"
          >
            @if (isAsking()) {
              <vyn-loader class="small-loader">Connecting</vyn-loader>
            } @else {
              {{ isDesktop ? 'Reload app' : 'Refresh' }}
            }
          </button>
        }
      </div>
    </div>
  `,
  styleUrl: './shell-banner.component.scss',
  host: {
    '[class.open]': 'isOpen()',
    '[class.over-title-bar]': 'desktop.isMacElectronApp()',
  },
})
export class ShellBannerComponent {
  protected readonly desktop = inject(ElectronServiceBus);
  protected readonly isDesktop = this.desktop.isElectronApp;
  protected readonly update = inject(AppUpdate);
  protected readonly isConnected = inject(WebSocketService).hasSocketConnection;
  protected readonly icons = { Close_Medium, NoConnection_Duotone, Update_Duotone };
  protected readonly isAsking = signal(false);
  private readonly browserWindow = inject(BrowserWindowService);
  private readonly notifications = inject(NotificationService);
  private readonly window = inject(WindowToken);

  /** Shows again for the next version after the person has closed it. */
  protected readonly showsUpdate = linkedSignal({
    source: () => ({ has: this.update.hasUpdate(), version: this.desktop.pendingUpdateVersion() }),
    computation: ({ has }) => has,
  });
  protected readonly isOpen = computed(() => this.showsUpdate() || !this.isConnected());

  constructor() {
    const { style } = inject(DOCUMENT).documentElement;
    effect((onCleanup) => {
      if (this.isOpen()) {
        style.setProperty('--banner-height', '32px');
        onCleanup(() => style.removeProperty('--banner-height'));
      }
    });
  }

  /** Without the service, an error page would take the place of the chat and of all that is being written. */
  protected async refresh(): Promise<void> {
    if (this.isAsking()) {
      return;
    }
    this.isAsking.set(true);
    const answers = await this.browserWindow.pingApi();
    this.isAsking.set(false);
    if (!answers) {
      this.notifications.showError("Halvio can't be reached yet. It goes on by itself as soon as it can.");
    } else if (this.isDesktop) {
      this.desktop.restartApp();
    } else {
      this.window.location.reload();
    }
  }
}
