/*
 * Keeps one JSON record of settings per person, shared by all their orgs, and reads it laid over
 * the defaults. The PUT and the time zone ping both end in the same save, which stores the record,
 * tells the person and passes a changed hiding time to the extensions. The time zone is also
 * copied into the person's users, so it is held in two places that the save keeps in step.
 */
import type { PersonSettings } from '@common/protocol/people-records';

import { ServiceContext } from '../core/context';
import { Endpoints } from '../core/endpoints';
import {
  isFlag,
  isIdList,
  isObject,
  isOneOf,
  isTimezone,
  orNull,
  readFields,
  requiredField,
} from '../core/fields';
import { badRequest } from '../core/http-error';
import { Work, tellPersons } from '../core/work';
import { changeProfile, userById, userUpdated } from './users';

/**
 * Fills in absent fields only; a stored null wins over its default.
 */
const DEFAULTS: PersonSettings = {
  nameDisplayPreference: 'FullName',
  autoDetectTimezone: true,
  timezone: null,
  autoHideInactiveDmsDays: null,
  enableReducedMotion: false,
  arrowUpBehavior: 'Edit',
  autoCompleteTodoGroups: false,
  pinnedEmojis: [],
  pinnedOrgs: [],
};

/** They are read with each message that the person gets. */
const LONGEST_RECORD = 100_000;

const isHidingTime = (value: unknown): value is number => [7, 14, 30, 60, 90].includes(value as number);

/** Settings that follow the person into every org. */
export function personSettingsRoutes(on: Endpoints): void {
  on.get('/person/settings', ({ context, caller }) => settingsOf(context, caller.personId));

  on.put('/person/settings', (call) => {
    const { body } = call;
    if (!isObject(body)) {
      throw badRequest('The body must be an object.');
    }
    const known = readFields(body, {
      nameDisplayPreference: orNull(isOneOf('FullName', 'Nickname')),
      autoDetectTimezone: orNull(isFlag),
      timezone: orNull(isTimezone),
      autoHideInactiveDmsDays: orNull(isHidingTime),
      enableReducedMotion: orNull(isFlag),
      arrowUpBehavior: orNull(isOneOf('Edit', 'Focus')),
      autoCompleteTodoGroups: orNull(isFlag),
      pinnedEmojis: orNull(isIdList),
      pinnedOrgs: orNull(isIdList),
    });
    // Checked fields go over the raw body, so fields unknown here are stored as sent. Whatever the
    // body leaves out reads as its default afterwards.
    save(call, call.caller.personId, { ...body, ...known });
  });

  on.post('/person/timezonePing', (call) => {
    const { personId } = call.caller;
    const timezone = requiredField(call.body, 'timezone', isTimezone);
    const settings = settingsOf(call.context, personId);
    // Only an explicit false stops the detection; null doesn't. A zone that is already stored
    // causes no write and no event.
    if (settings.autoDetectTimezone !== false && settings.timezone !== timezone) {
      save(call, personId, { ...settings, timezone });
    }
  });
}

function settingsOf({ db }: ServiceContext, personId: string): PersonSettings {
  const row = db.get<{ settings: string }>('SELECT settings FROM persons WHERE id = ?', personId);
  return { ...DEFAULTS, ...(JSON.parse(row?.settings ?? '{}') as PersonSettings) };
}

function save(work: Work, personId: string, settings: PersonSettings): void {
  const { context } = work;
  // Read before the update, or a changed hiding time would go unnoticed below.
  const before = settingsOf(context, personId);
  const record = JSON.stringify(settings);
  if (record.length > LONGEST_RECORD) {
    throw badRequest('These are too many settings.');
  }
  context.db.run('UPDATE persons SET settings = ? WHERE id = ?', record, personId);
  // The type comes last, so that a setting of that name can't replace it.
  tellPersons(work, [personId], { ...settings, type: 'PersonSettingsUpdated' });
  if (settings.timezone) {
    showTimezone(work, personId, settings.timezone);
  }
  if (settings.autoHideInactiveDmsDays !== before.autoHideInactiveDmsDays) {
    context.peopleExtensions.forEach((extension) => extension.hidingTimeChanged?.(work, personId));
  }
}

/**
 * Updates the person's time zone in all their orgs, where colleagues see their local time. An org that has only
 * invited them learns nothing.
 */
function showTimezone({ context, publish }: Work, personId: string, timezone: string): void {
  // `IS NOT` also finds users without a time zone, whom `!=` would skip because a comparison with
  // null is never true.
  const users = context.db.all<{ id: string; org_id: string }>(
    `SELECT id, org_id FROM users
     WHERE person_id = ? AND removed_at IS NULL AND is_registered AND record ->> 'timezone' IS NOT ?`,
    personId,
    timezone,
  );
  for (const { id, org_id } of users) {
    // Changed before the user is read again, so that the event carries the new zone.
    changeProfile(context, id, { timezone });
    const user = userById(context, id);
    if (user) {
      publish({ orgId: org_id }, userUpdated(user));
    }
  }
}
