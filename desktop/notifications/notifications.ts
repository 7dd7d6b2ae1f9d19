import { Notification, nativeImage } from 'electron';

import type { DesktopNotificationRequest } from '@common/desktop/desktop-bridge';

import { sendToMainPage } from '../bridge/page-events';
import { ElectronLogger } from '../host/electron-logger';

const MAX_ACTIVE_NOTIFICATIONS = 100;

/** A notification that nobody holds stops reporting its click: these wait for theirs, oldest first. */
const activeNotifications = new Map<string, Notification>();

export function showNotification({ id, title, message, iconUrl }: DesktopNotificationRequest): void {
  try {
    const icon = iconUrl ? nativeImage.createFromDataURL(iconUrl) : undefined;
    // The client plays its own sounds.
    const notification = new Notification({ title, body: message, silent: true, icon });
    const forget = () => activeNotifications.get(id) === notification && activeNotifications.delete(id);
    notification.once('click', () => {
      ElectronLogger.warn('Notification clicked:', id);
      forget();
      sendToMainPage('notificationClicked', id);
    });
    notification.on('close', ({ reason }) => {
      ElectronLogger.warn('Notification closed:', id);
      // Windows has only moved it to its notification centre, where it can still be clicked.
      if (reason !== 'timedOut') {
        forget();
      }
    });
    activeNotifications.set(id, notification);
    enforceActiveNotificationLimit();
    notification.show();
  } catch (error) {
    ElectronLogger.error('Error showing notification', error);
  }
}

function enforceActiveNotificationLimit(): void {
  for (const id of activeNotifications.keys()) {
    if (activeNotifications.size <= MAX_ACTIVE_NOTIFICATIONS) {
      return;
    }
    activeNotifications.delete(id);
  }
}
