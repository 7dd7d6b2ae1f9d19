import type { GlobalNotificationSettings, NotificationHoursEntry } from '@common/protocol/chat-records';

import { ServiceContext } from '../../core/context';
import { Work, tellUsers } from '../../core/work';

interface SettingsRow {
  readonly record: string | null;
  readonly snoozed_until: string | null;
  /** The person's own time zone, which may have changed since they chose their hours. */
  readonly timezone: string | null;
}

/** A person's settings in one org, with whether their notifications are snoozed now. */
export function globalSettingsOf({ db }: ServiceContext, userId: string): GlobalNotificationSettings {
  const row = db.get<SettingsRow>(
    `SELECT notification_settings.record, snoozed_until, settings ->> 'timezone' AS timezone
     FROM users LEFT JOIN notification_settings ON user_id = users.id LEFT JOIN persons ON persons.id = person_id
     WHERE users.id = ?`,
    userId,
  );
  const until = row?.snoozed_until ?? null;
  const isDndActive = until !== null && until > new Date().toISOString();
  return {
    isSoundMuted: false,
    notificationSetting: 'AllMessages',
    notificationHours: null,
    ...(JSON.parse(row?.record ?? '{}') as GlobalNotificationSettings),
    ...(row?.timezone && { timezone: row.timezone }),
    isDndActive,
    nextEndTimeUtc: isDndActive ? until : null,
  };
}

export const isSnoozed = ({ db }: ServiceContext, userId: string): boolean =>
  db.get(
    'SELECT 1 FROM notification_settings WHERE user_id = ? AND snoozed_until > ?',
    userId,
    new Date().toISOString(),
  ) !== undefined;

/** Changes the given settings and keeps the others; `null` hours mean around the clock. */
export function changeGlobalSettings(
  work: Work,
  userId: string,
  changes: Omit<GlobalNotificationSettings, 'isDndActive' | 'nextEndTimeUtc'>,
): void {
  work.context.db.run(
    `INSERT INTO notification_settings (user_id, record) VALUES (?1, ?2)
     ON CONFLICT (user_id) DO UPDATE SET record = json_patch(record, ?2)`,
    userId,
    JSON.stringify(changes),
  );
  announceGlobalSettings(work, userId);
}

export function announceGlobalSettings(work: Work, userId: string): void {
  tellUsers(work, [userId], {
    type: 'GlobalNotificationSettingUpdated',
    ...globalSettingsOf(work.context, userId),
  });
}

/** Whether the person wants no notifications at this moment. */
export const isQuiet = (settings: GlobalNotificationSettings, moment = new Date()): boolean =>
  Boolean(settings.isDndActive) || !isWithinHours(settings, moment);

/** Whether a moment lies in the hours in which the person wants notifications. */
function isWithinHours({ notificationHours, timezone }: GlobalNotificationSettings, moment: Date): boolean {
  if (!notificationHours) {
    return true;
  }
  const parts = new Intl.DateTimeFormat('en-GB', {
    timeZone: timezone ?? 'UTC',
    weekday: 'long',
    hour: '2-digit',
    minute: '2-digit',
  }).formatToParts(moment);
  const part = (type: string) => parts.find((one) => one.type === type)?.value;
  const time = `${part('hour')}:${part('minute')}`;
  return notificationHours.some(
    ({ dayOfWeek, startTime, endTime }: NotificationHoursEntry) =>
      dayOfWeek === part('weekday') && startTime <= time && time < endTime,
  );
}
