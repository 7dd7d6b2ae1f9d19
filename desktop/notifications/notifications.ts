import type { Notification } from 'electron';

import type { DesktopNotificationRequest } from '@common/desktop/desktop-bridge';

import type { ElectronLogger } from '../host/electron-logger';
import type { Runtime } from '../host/runtime';
import type { Snap } from '../power/snap';
import type { MainWindow } from '../windows/main-window';

const MAX_ACTIVE_NOTIFICATIONS = 100;

/** Shows notifications of the client on the desktop, and tells the client when one is clicked. */
export class Notifications {
  /**
   * The notifications that can still be clicked, oldest first. A notification that isn't referenced any more
   * is collected and doesn't report its click.
   */
  private readonly activeNotifications = new Map<string, Notification>();

  constructor(
    private readonly electron: Runtime<'Notification' | 'nativeImage'>,
    private readonly logger: ElectronLogger,
    private readonly mainWindow: MainWindow,
    private readonly snap: Snap,
  ) {}

  sendNotification({ id, title, message, iconUrl }: DesktopNotificationRequest): void {
    const { nativeImage, Notification } = this.electron;
    const active = this.activeNotifications;
    try {
      const icon = iconUrl ? nativeImage.createFromDataURL(iconUrl) : undefined;
      // Silent, because the client plays its own sounds.
      const notification = new Notification({ title, body: message, silent: true, icon });
      const forget = () => active.get(id) === notification && active.delete(id);
      notification.once('click', () => {
        this.logger.warn('Notification clicked:', id);
        forget();
        this.mainWindow.send('notificationClicked', id);
      });
      notification.on('close', ({ reason }) => {
        this.logger.warn('Notification closed:', id);
        // On Windows it has only moved to the notification centre, where it can still be clicked.
        if (reason !== 'timedOut') {
          forget();
        }
      });
      active.set(id, notification);
      this.enforceActiveNotificationLimit();
      this.snap.showNotification(notification);
    } catch (error) {
      this.logger.error('Error showing notification', error);
    }
  }

  private enforceActiveNotificationLimit(): void {
    for (const id of this.activeNotifications.keys()) {
      if (this.activeNotifications.size <= MAX_ACTIVE_NOTIFICATIONS) {
        return;
      }
      this.activeNotifications.delete(id);
    }
  }
}
