export interface TimeZoneOption {
  readonly id: string;
  readonly label: string;
}

/** The browser's own time zone. */
export const ownTimeZone = () => Intl.DateTimeFormat().resolvedOptions().timeZone;

/** The offset from UTC in the short form of the platform, such as "GMT+5:30". It changes with the season. */
function offsetOf(timeZone: string): string {
  const parts = new Intl.DateTimeFormat('en-US', { timeZone, timeZoneName: 'shortOffset' }).formatToParts();
  return parts.find(({ type }) => type === 'timeZoneName')?.value ?? '';
}

/** Null for a name that the platform doesn't know, such as one that was stored on another device. */
function optionOf(id: string): TimeZoneOption | null {
  try {
    return { id, label: `${id.replaceAll('_', ' ').replaceAll('/', ' / ')} (${offsetOf(id)})` };
  } catch {
    return null;
  }
}

/** The platform's list can lack zones that are in use, so those are added to it. */
export function timeZoneOptions(inUse: readonly string[]): readonly TimeZoneOption[] {
  const ids = new Set([...Intl.supportedValuesOf('timeZone'), 'UTC', ...inUse]);
  return [...ids].flatMap((id) => optionOf(id) ?? []);
}
