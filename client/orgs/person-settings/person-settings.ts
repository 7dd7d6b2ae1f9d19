import { PersonSettings } from '@client/core/records/people-records';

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

/** The held record after a pushed change. Pinned orgs are gone when the push has none; else null says nothing. */
export function withPushed(held: PersonSettings, pushed: PersonSettings): PersonSettings {
  const news = PUSHED_FIELDS.filter((field) => (pushed[field] ?? null) !== null);
  return {
    ...held,
    ...Object.fromEntries(news.map((field) => [field, pushed[field]])),
    pinnedOrgs: pushed.pinnedOrgs ?? undefined,
  };
}

/** Whether somebody may have chosen "Never", which a push can't tell from "unchanged". */
export function mayHaveStoppedHiding(held: PersonSettings, pushed: PersonSettings): boolean {
  return pushed.autoHideInactiveDmsDays === null && (held.autoHideInactiveDmsDays ?? null) !== null;
}
