export type TimeSinceStyle = 'compact' | 'normal';

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** Seconds from which a unit is used, longest first. */
const UNITS: readonly [seconds: number, unit: Intl.RelativeTimeFormatUnit][] = [
  [365 * DAY, 'year'],
  [30 * DAY, 'month'],
  [7 * DAY, 'week'],
  [DAY, 'day'],
  [HOUR, 'hour'],
  [MINUTE, 'minute'],
];

/** "Yesterday" rather than "1 day ago"; the client speaks English everywhere. */
const phrases = new Intl.RelativeTimeFormat('en', { numeric: 'auto' });

/** How long ago `time` was, or how far ahead it is. Less than a minute away it reads `nowText`. */
export function timeSince(
  time: Date | string | number | null | undefined,
  now: number,
  style: TimeSinceStyle,
  nowText = '',
): string {
  const seconds = time ? Math.round((new Date(time).getTime() - now) / 1000) : NaN;
  if (Number.isNaN(seconds)) {
    return '';
  }
  const [unitSeconds, unit] = UNITS.find(([least]) => Math.abs(seconds) >= least) ?? [];
  if (!unitSeconds || !unit) {
    return nowText;
  }
  const phrase = phrases.format(Math.trunc(seconds / unitSeconds), unit);
  return style === 'compact' ? phrase.replace(' ago', '') : phrase;
}
