import { PersonSettings } from '@common/protocol/people-records';

/** New values, or what to make of the present ones: lists change by one entry, whatever else happens to them. */
export type PersonSettingsChange = PersonSettings | ((settings: PersonSettings) => PersonSettings);

export const withChange = (settings: PersonSettings, change: PersonSettingsChange): PersonSettings => ({
  ...settings,
  ...(typeof change === 'function' ? change(settings) : change),
});

const PUSHED_FIELDS = [
  'autoHideInactiveDmsDays',
  'enableReducedMotion',
  'arrowUpBehavior',
  'nameDisplayPreference',
  'autoDetectTimezone',
  'timezone',
  'autoCompleteTodoGroups',
  'pinnedEmojis',
] as const satisfies (keyof PersonSettings)[];

/**
 * The settings after a change that was made elsewhere. In the message `null` means "unchanged", except for
 * pinned orgs, where it means "none".
 */
export function withPushed(held: PersonSettings, pushed: PersonSettings): PersonSettings {
  const news = PUSHED_FIELDS.filter((field) => (pushed[field] ?? null) !== null);
  return {
    ...held,
    ...Object.fromEntries(news.map((field) => [field, pushed[field]])),
    pinnedOrgs: pushed.pinnedOrgs ?? undefined,
  };
}

/**
 * Whether the person may have chosen "Never" elsewhere. The message has the same `null` for that as for
 * "unchanged".
 */
export function mayHaveStoppedHiding(held: PersonSettings, pushed: PersonSettings): boolean {
  return pushed.autoHideInactiveDmsDays === null && (held.autoHideInactiveDmsDays ?? null) !== null;
}
