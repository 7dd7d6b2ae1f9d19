const twoDigits = (value: number) => String(value).padStart(2, '0');

/** "01:15", or "00:01:15" where the longest time of the same player has hours, so that both look alike. */
export function secToTimespan({ value, maxValue }: { value: number; maxValue: number }): string {
  const seconds = Math.round(value);
  const minutes = Math.floor(seconds / 60);
  const fields =
    maxValue >= 3600 ? [Math.floor(minutes / 60), minutes % 60, seconds % 60] : [minutes, seconds % 60];
  return fields.map(twoDigits).join(':');
}
