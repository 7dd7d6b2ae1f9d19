import { Service, computed, inject } from '@angular/core';

import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { WindowToken } from '@client/core/environment/window-token';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { AppVersionService } from '@client/core/logging/app-version.service';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';

/** Whether a newer Halvio waits, and the ways to get it: the desktop app installs it, a browser loads it. */
@Service()
export class AppUpdate {
  private readonly desktop = inject(ElectronServiceBus);
  private readonly location = inject(LocationConfigService);
  private readonly dialogs = inject(DialogService);
  private readonly window = inject(WindowToken);
  private readonly hasNewVersion = inject(AppVersionService).hasNewVersion;
  private readonly needsReInstall = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.NeedsReInstall);

  readonly hasUpdate = computed(() =>
    this.desktop.isElectronApp
      ? Boolean(this.desktop.pendingUpdateVersion()) || this.needsReInstall()
      : this.hasNewVersion(),
  );

  /** Asks whether to install the update, or to reinstall an app that can't update itself. */
  showUpdateModal(): void {
    if (this.needsReInstall()) {
      this.showReInstallModal();
    } else {
      this.showQuitAndInstallUpdateModal();
    }
  }

  /** Opens the page where the desktop app can be downloaded. */
  download(): void {
    this.window.open(this.location.appDownloadLocation, '_blank', 'noopener');
  }

  quitAndInstallUpdate(): void {
    if (!this.desktop.isElectronApp) {
      this.window.location.reload();
    } else if (this.needsReInstall()) {
      this.showReInstallModal();
    } else {
      this.desktop.quitAndInstallUpdate();
    }
  }

  private showReInstallModal(): void {
    void this.dialogs.confirm(
      {
        title: 'Time to reinstall Halvio',
        message:
          "You're on an older version that can't update itself. To get back on track, download and reinstall the latest version from our site.",
        primaryButton: 'Download latest version',
        secondaryButton: 'Not Now',
      },
      () => this.download(),
    );
  }

  private showQuitAndInstallUpdateModal(): void {
    const texts = this.desktop.isElectronApp
      ? {
          title: 'A New Update is Ready to Install',
          message:
            "To keep Halvio running smoothly, we'll install the latest update. Your app will restart automatically—no action needed.",
          primaryButton: 'Update & Restart',
        }
      : {
          title: 'A New Version is Available',
          message:
            'Get the latest updates and fixes in a click. Refresh your browser to apply the update instantly.',
          primaryButton: 'Refresh & Update',
        };
    void this.dialogs.confirm({ ...texts, secondaryButton: 'Not Now' }, () => this.quitAndInstallUpdate());
  }
}
