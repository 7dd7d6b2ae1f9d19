import { Service, inject } from '@angular/core';

import { ElectronServiceBus } from '../desktop-bridge/electron-service-bus';
import { WindowToken } from '../environment/window-token';
import { Feedback } from '../feedback/feedback';

/** Sends a person to the pages where an app is installed or allowed in. */
@Service()
export class OauthFlowService {
  private readonly window = inject(WindowToken);
  private readonly desktop = inject(ElectronServiceBus);
  private readonly feedback = inject(Feedback);

  /**
   * Opens the address of an app. It has to be a web address, because a script would run with this client's
   * rights.
   */
  navigateTo(url: string): void {
    if (!/^https?:\/\//i.test(url)) {
      this.feedback.showError("This app's address can't be opened.");
      return;
    }
    const opened = this.window.open(url, '_blank');
    if (opened) {
      opened.opener = null;
    } else if (!this.desktop.isElectronApp) {
      // In the desktop app `open` gives no window, since the host opens the address in the browser.
      this.feedback.showError('Your browser blocked the app window. Allow pop-ups for Halvio and try again.');
    }
  }
}
