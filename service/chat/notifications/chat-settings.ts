import type { NotificationSetting } from '@common/protocol/chat-enums';
import type { ChannelNotificationSettings } from '@common/protocol/chat-records';

import { Database } from '../../core/database';

interface SettingsRow {
  readonly user_id: string;
  readonly chat_id: string;
  readonly is_sound_muted: number;
  readonly level: NotificationSetting | null;
}

const toSettings = (row: SettingsRow): ChannelNotificationSettings => ({
  userId: row.user_id,
  internalChatId: row.chat_id,
  isSoundMuted: row.is_sound_muted === 1,
  notificationSetting: row.level,
});

/** What people have set for a chat, by user id. Those who set nothing are missing. */
export function chatSettingsOf(
  db: Database,
  chatId: string,
): ReadonlyMap<string, ChannelNotificationSettings> {
  const rows = db.all<SettingsRow>('SELECT * FROM chat_notification_settings WHERE chat_id = ?', chatId);
  return new Map(rows.map((row) => [row.user_id, toSettings(row)]));
}

export function saveChatSettings(db: Database, settings: ChannelNotificationSettings): void {
  db.run(
    `INSERT OR REPLACE INTO chat_notification_settings (user_id, chat_id, is_sound_muted, level)
     VALUES (?, ?, ?, ?)`,
    settings.userId,
    settings.internalChatId,
    Number(settings.isSoundMuted ?? false),
    settings.notificationSetting ?? null,
  );
}

export const mutedChatIds = (db: Database, userId: string): string[] =>
  db
    .all<{ chat_id: string }>(
      `SELECT chat_id FROM chat_notification_settings WHERE user_id = ? AND level = 'NoMessages'`,
      userId,
    )
    .map(({ chat_id }) => chat_id);
