import type { NotificationHoursEntry } from '@common/protocol/chat-records';

import { Endpoints } from '../../core/endpoints';
import {
  isCount,
  isFlag,
  isObject,
  isOneOf,
  isTimezone,
  orNull,
  readFields,
  requiredField,
} from '../../core/fields';
import { badRequest, found } from '../../core/http-error';
import { tellUsers } from '../../core/work';
import { requireChat } from '../chats/chat-access';
import { chatSettingsOf, mutedChatIds, saveChatSettings } from './chat-settings';
import { changeGlobalSettings, globalSettingsOf } from './global-settings';
import { Snoozes } from './snoozes';

const GLOBAL = '/user/internalchats/globalNotificationSettings';
const OF_CHAT = '/user/internalchats/:chatId/notificationSetting';

const LONGEST_SNOOZE = 7 * 24 * 60;
const isLevel = isOneOf('AllMessages', 'MentionsAndDms', 'JustMentions', 'NoMessages', 'SameAsChannel');
const isDay = isOneOf('Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday');
const isHours = (value: unknown): value is readonly NotificationHoursEntry[] =>
  Array.isArray(value) &&
  value.every(
    (entry) =>
      isObject(entry) &&
      isDay(entry['dayOfWeek']) &&
      /^\d\d:\d\d$/.test(String(entry['startTime'])) &&
      /^\d\d:\d\d$/.test(String(entry['endTime'])),
  );

export function notificationRoutes(on: Endpoints, snoozes: Snoozes): void {
  on.get('/user/internalchats/muted', ({ context, caller }) => mutedChatIds(context.db, caller.userId));

  on.get(OF_CHAT, (call) => {
    const { chat } = requireChat(call, call.params.chatId);
    return found(
      chatSettingsOf(call.context.db, chat.id).get(call.caller.userId),
      'Nothing is set for this conversation.',
    );
  });

  on.put(OF_CHAT, (call) => {
    const { chat } = requireChat(call, call.params.chatId);
    const { isSoundMuted = false, notificationSetting = null } = readFields(call.body, {
      isSoundMuted: isFlag,
      notificationSetting: isLevel,
    });
    const settings = {
      userId: call.caller.userId,
      internalChatId: chat.id,
      isSoundMuted,
      notificationSetting,
    };
    saveChatSettings(call.context.db, settings);
    tellUsers(call, [call.caller.userId], { type: 'ChatNotificationSettingUpdated', ...settings });
  });

  on.delete('/user/internalchats/notificationsettings', (call) => {
    const { userId } = call.caller;
    call.context.db.run('DELETE FROM chat_notification_settings WHERE user_id = ?', userId);
    tellUsers(call, [userId], { type: 'ChatNotificationSettingsRemoved' });
  });

  on.get(GLOBAL, ({ context, caller }) => globalSettingsOf(context, caller.userId));

  on.put(GLOBAL, (call) => {
    const changes = readFields(call.body, {
      isSoundMuted: isFlag,
      notificationSetting: isOneOf('AllMessages', 'MentionsAndDms', 'NoMessages'),
      notificationHours: orNull(isHours),
      timezone: isTimezone,
    });
    changeGlobalSettings(call, call.caller.userId, changes);
  });

  on.post(`${GLOBAL}/snooze`, (call) => {
    const minutes = requiredField(call.body, 'snoozeTimeInMinutes', isCount);
    if (minutes === 0 || minutes > LONGEST_SNOOZE) {
      throw badRequest('A snooze lasts from a minute to a week.');
    }
    snoozes.start(call, call.caller.userId, minutes);
  });

  on.post(`${GLOBAL}/resume`, (call) => snoozes.end(call, call.caller.userId));
}
