import { TimeOfDay } from '@client/core/dates/date-utils';

export type HalfOfDay = 'AM' | 'PM';

/** A time as it is typed: the texts of two fields, and AM or PM. */
export interface TimeEntry {
  readonly hour: string;
  readonly minute: string;
  readonly half: HalfOfDay;
}

/** The fields for a time. At a full hour the minutes stay empty and their placeholder shows. */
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

/** The time that was typed. An empty field counts as 0. */
export function toTimeOfDay({ hour, minute, half }: TimeEntry): TimeOfDay {
  return { hours: (Number(hour) % 12) + (half === 'PM' ? 12 : 0), minutes: Number(minute), seconds: 0 };
}
