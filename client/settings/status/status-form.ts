import { NewUserStatus } from '@client/core/auth/user-statuses-api';
import { DateUtils } from '@client/core/dates/date-utils';
import { PresenceStatus } from '@common/protocol/chat-enums';
import { UserStatus } from '@common/protocol/people-records';

/** When a status ends: after some minutes, at a chosen time, or when it would have ended anyway. */
export type StatusDuration = number | 'never' | 'today' | 'custom' | 'existing';

export interface StatusForm {
  readonly emoji: string;
  readonly status: string;
  readonly presence: PresenceStatus;
  readonly durationInMinutes: StatusDuration;
  /** The time that was chosen by "Choose date and time"; empty without one. */
  readonly clearAfter: string;
}

export interface DurationChoice {
  readonly label: string;
  readonly value: StatusDuration;
}

const DURATIONS: readonly DurationChoice[] = [
  { label: "Don't clear", value: 'never' },
  { label: '30 minutes', value: 30 },
  { label: '1 hour', value: 60 },
  { label: '4 hours', value: 240 },
  { label: 'Today', value: 'today' },
  { label: 'Choose date and time', value: 'custom' },
];

export interface CannedStatus {
  readonly text: string;
  readonly emoji: string;
  readonly minutes?: number;
}

export const cannedStatuses = (skinTone: string): readonly CannedStatus[] => [
  { text: 'Be right back', emoji: `:wave:${skinTone}`, minutes: 30 },
  { text: 'Lunch', emoji: ':fork_and_knife:', minutes: 60 },
  { text: 'Appointment', emoji: ':date:', minutes: 240 },
  { text: 'Vacation', emoji: ':palm_tree:' },
];

export function durationChoices(current: UserStatus | undefined): readonly DurationChoice[] {
  const end = current?.clearAfterDateTime;
  return end ? [{ label: DateUtils.getRelativeFutureDate(end), value: 'existing' }, ...DURATIONS] : DURATIONS;
}

function getInitialDuration(current: UserStatus | undefined): StatusDuration {
  return current ? (current.clearAfterDateTime ? 'existing' : 'never') : 60;
}

export function formOf(current: UserStatus | undefined): StatusForm {
  return {
    emoji: current?.statusEmoji ?? '',
    status: current?.statusText ?? '',
    presence: current?.presence ?? 'Active',
    durationInMinutes: getInitialDuration(current),
    clearAfter: current?.clearAfterDateTime ?? '',
  };
}

/**
 * The form after the status has changed elsewhere. It follows as long as the person has changed nothing in it.
 * A status that has ended stays in the form, so that it can be set again.
 */
export function followStatus(
  current: UserStatus | undefined,
  previous?: { readonly source: UserStatus | undefined; readonly value: StatusForm },
): StatusForm {
  const fresh = formOf(current);
  if (!previous || (current && isSame(previous.value, formOf(previous.source)))) {
    return fresh;
  }
  const { value } = previous;
  return value.durationInMinutes === 'existing' && !fresh.clearAfter
    ? { ...value, durationInMinutes: fresh.durationInMinutes, clearAfter: '' }
    : value;
}

const isSame = (a: StatusForm, b: StatusForm) =>
  (Object.keys(a) as (keyof StatusForm)[]).every((field) => a[field] === b[field]);

function getClearAfterDateTime({ durationInMinutes, clearAfter }: StatusForm, now: Date): string | null {
  if (typeof durationInMinutes === 'number') {
    return new Date(now.getTime() + durationInMinutes * 60_000).toISOString();
  }
  if (durationInMinutes === 'today') {
    return new Date(new Date(now).setHours(23, 59, 59, 999)).toISOString();
  }
  return (durationInMinutes === 'custom' && clearAfter) || null;
}

/** The status to save. An end of `null` removes the former one; a missing end keeps it. */
export function statusOf(form: StatusForm, now = new Date()): NewUserStatus {
  const { durationInMinutes, emoji, presence, status } = form;
  return {
    presence,
    statusEmoji: emoji,
    statusText: status.trim(),
    ...(durationInMinutes !== 'existing' && {
      clearAfterDateTime: getClearAfterDateTime(form, now),
      statusDurationInMinutes: typeof durationInMinutes === 'number' ? durationInMinutes : null,
    }),
  };
}
