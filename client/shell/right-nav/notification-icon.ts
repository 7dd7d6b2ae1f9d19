import {
  Icon,
  Notification_Duotone,
  NotificationsOff_Duotone,
  NotificationsSnoozedOff_Duotone,
  NotificationsSnoozed_Duotone,
} from '@client/ui-kit/icons';
import { NotificationSetting } from '@common/protocol/chat-enums';
import { GlobalNotificationSettings } from '@common/protocol/chat-records';

/** The bell's icon shows whether notifications are snoozed, switched off, or both. */
export function notificationIcon({ isDndActive, notificationSetting }: GlobalNotificationSettings): Icon {
  const isOff = notificationSetting === NotificationSetting.NoMessages;
  if (isDndActive) {
    return isOff ? NotificationsSnoozedOff_Duotone : NotificationsSnoozed_Duotone;
  }
  return isOff ? NotificationsOff_Duotone : Notification_Duotone;
}
