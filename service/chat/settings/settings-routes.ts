/*
 * Keeps settings as one JSON record for each owner and serves them at the same path in two scopes.
 * The org routes store the record under the caller's user id, the person routes under the person
 * id, so a person's users share the call sounds but each have their own order and theme. A PUT
 * checks the body, replaces the whole record and then publishes the new settings.
 */
import type { GlobalHalvioUserSettings, HalvioUserSettings } from '@common/protocol/chat-records';
import { ALL_CALL_SOUNDS } from '@common/sounds/call-sounds';

import { Database } from '../../core/database';
import { Endpoints } from '../../core/endpoints';
import { isCount, isObject, isOneOf, isText, readFields, requiredField } from '../../core/fields';
import { tellPersons, tellUsers } from '../../core/work';

const SETTINGS = '/user/halvioSettings';

/**
 * An empty list passes, and a single bad entry refuses the whole list. The displayOrder may be
 * negative but not a fraction.
 */
const isOrder = (value: unknown): value is NonNullable<HalvioUserSettings['halvioOrder']> =>
  Array.isArray(value) &&
  value.every(
    (entry) => isObject(entry) && isText(entry['spaceId']) && Number.isInteger(entry['displayOrder']),
  );

const isSoundConfig = (value: unknown) => isObject(value) && isCount(value['callRingtone']);
const isCallSettings = (value: unknown): value is NonNullable<GlobalHalvioUserSettings['callUserSettings']> =>
  isObject(value) && isSoundConfig(value['desktopSoundConfig']) && isSoundConfig(value['mobileSoundConfig']);

const DEFAULTS: GlobalHalvioUserSettings = {
  callUserSettings: { desktopSoundConfig: ALL_CALL_SOUNDS, mobileSoundConfig: ALL_CALL_SOUNDS },
};

/**
 * Gives undefined when the owner has saved nothing. The type is the caller's claim: the parsed
 * JSON isn't checked against it.
 */
function load<T>(db: Database, ownerId: string): T | undefined {
  const row = db.get<{ record: string }>('SELECT record FROM halvio_settings WHERE owner_id = ?', ownerId);
  return row && JSON.parse(row.record);
}

/**
 * Nothing is merged here, so whoever wants to keep old fields must load and spread them first.
 */
const save = (db: Database, ownerId: string, settings: object) =>
  db.run(
    'INSERT OR REPLACE INTO halvio_settings (owner_id, record) VALUES (?, ?)',
    ownerId,
    JSON.stringify(settings),
  );

/** The order of spaces and the theme, which a person chooses in each org. */
export function orgSettingsRoutes(on: Endpoints): void {
  on.get(SETTINGS, ({ context, caller }) => load<HalvioUserSettings>(context.db, caller.userId) ?? {});

  on.put(SETTINGS, (call) => {
    const settings: HalvioUserSettings = readFields(call.body, {
      halvioOrientation: isText,
      halvioOrder: isOrder,
      themeFamily: isText,
      themeMode: isOneOf('Light', 'Dark', 'System'),
    });
    save(call.context.db, call.caller.userId, settings);
    tellUsers(call, [call.caller.userId], { type: 'HalvioSettingsUpdated', ...settings });
  });

  on.post(`${SETTINGS}/themes/applyToAllOrgs`, (call) => {
    const { context, caller } = call;
    const { themeFamily, themeMode } = load<HalvioUserSettings>(context.db, caller.userId) ?? {};
    // The same person's users in other orgs, without removed ones. The caller's own record is the
    // source and needs no change.
    const others = context.db.all<{ id: string }>(
      'SELECT id FROM users WHERE person_id = ? AND id <> ? AND removed_at IS NULL',
      caller.personId,
      caller.userId,
    );
    for (const { id } of others) {
      // The theme comes last so that it wins, while the other org's halvioOrder survives. If the
      // caller has no theme, both fields are undefined and JSON.stringify drops them, so the
      // others lose theirs too.
      const settings = { ...load<HalvioUserSettings>(context.db, id), themeFamily, themeMode };
      save(context.db, id, settings);
      tellUsers(call, [id], { type: 'HalvioSettingsUpdated', ...settings });
    }
  });
}

/** Call sounds, which follow a person into every org. */
export function personSettingsRoutes(on: Endpoints): void {
  // Spreading undefined adds nothing, so somebody without a record gets the defaults. A stored
  // callUserSettings replaces the default one as a whole.
  on.get(SETTINGS, ({ context, caller }) => ({
    ...DEFAULTS,
    ...load<GlobalHalvioUserSettings>(context.db, caller.personId),
  }));

  on.put(SETTINGS, (call) => {
    const settings = { callUserSettings: requiredField(call.body, 'callUserSettings', isCallSettings) };
    save(call.context.db, call.caller.personId, settings);
    tellPersons(call, [call.caller.personId], { type: 'GlobalHalvioUserSettingsUpdated', ...settings });
  });
}
