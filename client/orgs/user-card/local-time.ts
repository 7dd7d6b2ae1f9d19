/** The time in a zone, as in "9:05 PM"; nothing if the browser doesn't know the zone. */
export function localTime(now: Date, timeZone: string): string | undefined {
  try {
    const time = now.toLocaleTimeString('en-US', { timeZone, hour: 'numeric', minute: '2-digit' });
    return time.replace(/\s/, ' ');
  } catch {
    return undefined;
  }
}
