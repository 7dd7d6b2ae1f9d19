import { Service } from '@angular/core';

import { ChannelNotificationSettings, GlobalNotificationSettings } from '@common/protocol/chat-records';

import { whereAbsenceIsUsual } from '../../http/absence-context';
import { FeatureApi } from '../feature-api';
import { path } from '../path';
import { OWN_CHATS } from './chat-paths';

const NOTIFICATIONS = `${OWN_CHATS}/globalNotificationSettings`;

/** The REST client of what the person wants to be notified of. */
@Service()
export class NotificationSettingsApi extends FeatureApi {
  /** Fails with 404 while the person has chosen nothing for the chat. */
  getNotificationSettingsForChannel(chatId: string): Promise<ChannelNotificationSettings> {
    return this.get(path`v1/orgs/[org]/user/internalchats/${chatId}/notificationSetting`, {
      context: whereAbsenceIsUsual(),
    });
  }

  updateNotificationSettingsForChannel(settings: ChannelNotificationSettings): Promise<unknown> {
    const { internalChatId, isSoundMuted, notificationSetting = null } = settings;
    return this.put(path`v1/orgs/[org]/user/internalchats/${internalChatId}/notificationSetting`, {
      isSoundMuted,
      notificationSetting,
    });
  }

  getMutedChannelIds(): Promise<string[]> {
    return this.get(`${OWN_CHATS}/muted`);
  }

  removeAllChannelNotificationOverrides(): Promise<unknown> {
    return this.delete(`${OWN_CHATS}/notificationsettings`);
  }

  getGlobalNotificationSettings(): Promise<GlobalNotificationSettings> {
    return this.get(NOTIFICATIONS);
  }

  /** The hours count in the device's time zone as long as the person settings name none. */
  updateGlobalNotificationSettings(settings: GlobalNotificationSettings): Promise<unknown> {
    const timezone = Intl.DateTimeFormat().resolvedOptions().timeZone;
    return this.put(NOTIFICATIONS, { ...settings, timezone });
  }

  snoozeGlobalNotifications(snoozeTimeInMinutes: number): Promise<unknown> {
    return this.post(`${NOTIFICATIONS}/snooze`, { snoozeTimeInMinutes });
  }

  resumeGlobalNotifications(): Promise<unknown> {
    return this.post(`${NOTIFICATIONS}/resume`, {});
  }
}
