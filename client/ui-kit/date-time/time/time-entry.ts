import { TimeOfDay } from '@client/core/dates/date-utils';

export type HalfOfDay = 'AM' | 'PM';

/** A time as it is typed: texts of two fields, and the half of the day. */
export interface TimeEntry {
  readonly hour: string;
  readonly minute: string;
  readonly half: HalfOfDay;
}

/** A full hour leaves the minutes to the field's placeholder. */
export function toTimeEntry(time: TimeOfDay | undefined): TimeEntry {
  if (!time) {
    return { hour: '', minute: '', half: 'AM' };
  }
  const { hours, minutes } = time;
  return {
    hour: String(hours % 12 || 12),
    minute: minutes ? String(minutes).padStart(2, '0') : '',
    half: hours < 12 ? 'AM' : 'PM',
  };
}

/** An empty field counts as 0. */
export function toTimeOfDay({ hour, minute, half }: TimeEntry): TimeOfDay {
  return { hours: (Number(hour) % 12) + (half === 'PM' ? 12 : 0), minutes: Number(minute), seconds: 0 };
}
