import { GlobalNotificationSettings, NotificationHoursEntry } from '@common/protocol/chat-records';

import {
  DayHours,
  END_TIMES,
  START_TIMES,
  buildNotificationHoursPayload,
  changesOf,
  errorOf,
  formOf,
} from './notification-form';

const entry = (dayOfWeek: NotificationHoursEntry['dayOfWeek'], startTime: string, endTime: string) => ({
  dayOfWeek,
  startTime,
  endTime,
});

it.each<[string, GlobalNotificationSettings['notificationHours']]>([
  ['around the clock', null],
  ['never', []],
  ['at work', [entry('Monday', '09:00', '17:30'), entry('Tuesday', '23:30', '24:00')]],
  ['on a whole day', [entry('Sunday', '00:00', '24:00')]],
])('hours %s come out of the form as they went in', (_, notificationHours) => {
  const form = formOf({ notificationHours });
  expect(form.customizeNotificationHours).toBe(notificationHours !== null);
  expect(buildNotificationHoursPayload(form)).toEqual(notificationHours);
});

it.each<[DayHours, string | undefined]>([
  [['none', ''], undefined],
  [['allday', ''], undefined],
  [['09:00', ''], 'End time is required'],
  [['17:00', '09:00'], 'End time must be after start time'],
  [['09:00', '09:00'], 'End time must be after start time'],
  [['00:00', '00:00'], 'End time must be after start time'],
  [['23:30', '24:00'], undefined],
])('%j: %s', (hours, error) => expect(errorOf(hours)).toBe(error));

it('names times as people read them', () => {
  const labels = new Map([...START_TIMES, ...END_TIMES].map(({ value, label }) => [value, label]));
  expect(['00:00', '09:30', '12:00', '13:30', '24:00'].map((time) => labels.get(time))).toEqual([
    '12:00 AM',
    '9:30 AM',
    '12:00 PM',
    '1:30 PM',
    '12:00 AM (next day)',
  ]);
});

it('saves only what was changed, and the hours as a whole', () => {
  const stored = formOf({ isSoundMuted: true, notificationHours: [entry('Monday', '09:00', '17:00')] });
  expect(changesOf(stored, stored)).toEqual({});
  expect(changesOf({ ...stored, isSoundMuted: false }, stored)).toEqual({ isSoundMuted: false });
  expect(changesOf({ ...stored, Friday: ['allday', ''] }, stored)).toEqual({
    notificationHours: [entry('Monday', '09:00', '17:00'), entry('Friday', '00:00', '24:00')],
  });
  expect(changesOf({ ...stored, customizeNotificationHours: false }, stored)).toEqual({
    notificationHours: null,
  });
});
