const twoDigits = (value: number) => String(value).padStart(2, '0');

/**
 * Formats seconds as "01:15", or as "00:01:15" when `maxValue` has hours, so that a player's two times look
 * alike.
 */
export function secToTimespan({ value, maxValue }: { value: number; maxValue: number }): string {
  const seconds = Math.round(value);
  const minutes = Math.floor(seconds / 60);
  const fields =
    maxValue >= 3600 ? [Math.floor(minutes / 60), minutes % 60, seconds % 60] : [minutes, seconds % 60];
  return fields.map(twoDigits).join(':');
}
