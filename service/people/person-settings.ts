import type { PersonSettings } from '@client/core/records/people-records';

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
  required,
} from '../core/fields';
import { badRequest } from '../core/http-error';
import { Publish } from './people-extension';
import { changeProfile, userById, userUpdated } from './users';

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

const isHidingTime = (value: unknown): value is number => [7, 14, 30, 60, 90].includes(value as number);

/** Settings that follow the person into every org. */
export function personSettingsRoutes({ get, put, post }: Endpoints): void {
  get('/person/settings', ({ context, caller }) => settingsOf(context, caller.personId));

  put('/person/settings', ({ context, caller, body, publish }) => {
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
    save(context, caller.personId, { ...body, ...known }, publish);
  });

  post('/person/timezonePing', ({ context, caller, body, publish }) => {
    const timezone = required(readFields(body, { timezone: isTimezone }).timezone, 'timezone');
    const settings = settingsOf(context, caller.personId);
    if (settings.autoDetectTimezone !== false && settings.timezone !== timezone) {
      save(context, caller.personId, { ...settings, timezone }, publish);
    }
  });
}

function settingsOf({ db }: ServiceContext, personId: string): PersonSettings {
  const row = db.get<{ settings: string }>('SELECT settings FROM persons WHERE id = ?', personId);
  return { ...DEFAULTS, ...(JSON.parse(row?.settings ?? '{}') as PersonSettings) };
}

function save(context: ServiceContext, personId: string, settings: PersonSettings, publish: Publish): void {
  context.db.run('UPDATE persons SET settings = ? WHERE id = ?', JSON.stringify(settings), personId);
  publish({ personIds: [personId] }, { ...settings, type: 'PersonSettingsUpdated' });
  if (settings.timezone) {
    showTimezone(context, personId, settings.timezone, publish);
  }
}

/** Colleagues see the person's local time. */
function showTimezone(context: ServiceContext, personId: string, timezone: string, publish: Publish): void {
  const users = context.db.all<{ id: string; org_id: string }>(
    `SELECT id, org_id FROM users WHERE person_id = ? AND removed_at IS NULL AND record ->> 'timezone' IS NOT ?`,
    personId,
    timezone,
  );
  for (const { id, org_id } of users) {
    changeProfile(context, id, { timezone });
    const user = userById(context, id);
    if (user) {
      publish({ orgId: org_id }, userUpdated(user));
    }
  }
}
