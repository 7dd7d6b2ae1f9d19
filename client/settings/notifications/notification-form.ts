import { differences } from '@client/core/forms/field-changes';
import { NotificationSetting } from '@common/protocol/chat-enums';
import { GlobalNotificationSettings, NotificationHoursEntry } from '@common/protocol/chat-records';

export const DAYS = [
  'Monday',
  'Tuesday',
  'Wednesday',
  'Thursday',
  'Friday',
  'Saturday',
  'Sunday',
] as const satisfies readonly NotificationHoursEntry['dayOfWeek'][];
export type Day = (typeof DAYS)[number];

/** The hours of a day. The start may also be one of the words below, and the end is empty until it is chosen. */
export type DayHours = readonly [start: string, end: string];

export const NO_HOURS = 'none';
export const ALL_DAY = 'allday';
const MIDNIGHT = '00:00';
const END_OF_DAY = '24:00';

/** Each day is a field of its own, so that two windows can change different days. */
export interface NotificationForm extends Readonly<Record<Day, DayHours>> {
  readonly isSoundMuted: boolean;
  readonly notificationSetting: NotificationSetting;
  readonly customizeNotificationHours: boolean;
}

export interface TimeChoice {
  readonly label: string;
  readonly value: string;
}

const SLOTS: readonly TimeChoice[] = Array.from({ length: 48 }, (_, slot) => {
  const hour = Math.floor(slot / 2);
  const minutes = slot % 2 ? '30' : '00';
  return {
    value: `${String(hour).padStart(2, '0')}:${minutes}`,
    label: `${hour % 12 || 12}:${minutes} ${hour < 12 ? 'AM' : 'PM'}`,
  };
});
export const START_TIMES: readonly TimeChoice[] = [
  { label: 'None', value: NO_HOURS },
  { label: 'All Day', value: ALL_DAY },
  ...SLOTS,
];
export const END_TIMES: readonly TimeChoice[] = [
  ...SLOTS,
  { label: '12:00 AM (next day)', value: END_OF_DAY },
];

/** Whether the day has a start and an end to choose, not just a word. */
export const hasTimes = ([start]: DayHours) => start !== '' && start !== NO_HOURS && start !== ALL_DAY;

export function formOf(settings: GlobalNotificationSettings): NotificationForm {
  const { isSoundMuted = false, notificationSetting = 'AllMessages', notificationHours } = settings;
  const hoursOf = (day: Day): DayHours => {
    const entry = notificationHours?.find(({ dayOfWeek }) => dayOfWeek === day);
    if (!entry) {
      return [NO_HOURS, ''];
    }
    const { startTime, endTime } = entry;
    return [startTime === MIDNIGHT && endTime === END_OF_DAY ? ALL_DAY : startTime, endTime];
  };
  return {
    isSoundMuted,
    notificationSetting,
    // True without any hours, too: then nothing is delivered.
    customizeNotificationHours: Boolean(notificationHours),
    ...(Object.fromEntries(DAYS.map((day) => [day, hoursOf(day)])) as Record<Day, DayHours>),
  };
}

/** What is wrong with the hours of a day. Times are texts of the same length, so they compare as such. */
export function errorOf(hours: DayHours): string | undefined {
  const [start, end] = hours;
  if (!hasTimes(hours)) {
    return undefined;
  }
  return end === '' ? 'End time is required' : end <= start ? 'End time must be after start time' : undefined;
}

/** The hours for the service; null while notifications are delivered around the clock. */
export function buildNotificationHoursPayload(
  form: NotificationForm,
): readonly NotificationHoursEntry[] | null {
  if (!form.customizeNotificationHours) {
    return null;
  }
  return DAYS.flatMap((dayOfWeek) => {
    const [startTime, endTime] = form[dayOfWeek];
    if (startTime === ALL_DAY) {
      return [{ dayOfWeek, startTime: MIDNIGHT, endTime: END_OF_DAY }];
    }
    return hasTimes(form[dayOfWeek]) ? [{ dayOfWeek, startTime, endTime }] : [];
  });
}

/** The settings that differ from the stored ones. All hours count as one setting. */
export function changesOf(form: NotificationForm, stored: NotificationForm): GlobalNotificationSettings {
  const { isSoundMuted, notificationSetting, ...hours } = differences(form, stored);
  return {
    ...(isSoundMuted !== undefined && { isSoundMuted }),
    ...(notificationSetting !== undefined && { notificationSetting }),
    ...(Object.keys(hours).length > 0 && { notificationHours: buildNotificationHoursPayload(form) }),
  };
}
