/*
 * Holds the table of call sounds that can be switched, and pure functions that change or query one
 * column of the settings. Updates go through `withSounds`, which returns new objects and leaves
 * its input alone, so callers must keep the result. The bulk switch and the check both walk the
 * table, so a flag without a row is touched by neither.
 */
import { CallUserSettings } from '@client/chat/screen-state/call-settings-events';
import { SoundType } from '@client/core/sounds/sound-type';
import { CallSoundConfig } from '@common/protocol/chat-records';

/**
 * The ring is left out because it is set as a number, 0 or `ZIB_RING`, while the flags are
 * booleans.
 */
export type SoundFlag = Exclude<keyof CallSoundConfig, 'callRingtone'>;
/** The devices for which sounds are chosen. This client plays those for the desktop. */
export type SoundColumn = keyof CallUserSettings;

export const ZIB_RING = 1;

export const SOUND_ROWS: readonly {
  readonly flag: SoundFlag;
  readonly label: string;
  readonly sound: SoundType;
}[] = [
  { flag: 'muteToggleEnabled', label: 'Mute', sound: SoundType.Mute },
  { flag: 'cameraToggleEnabled', label: 'Camera', sound: SoundType.CameraOn },
  { flag: 'screenshareToggleEnabled', label: 'Share Screen', sound: SoundType.ScreenshareStart },
  { flag: 'reactionEnabled', label: 'Reaction', sound: SoundType.CallReaction },
  { flag: 'raiseHandEnabled', label: 'Raise Hand', sound: SoundType.RaiseHand },
  { flag: 'participantLeftEnabled', label: 'User Leave', sound: SoundType.CallParticipantLeave },
  { flag: 'participantJoinedEnabled', label: 'User Join', sound: SoundType.CallParticipantEnter },
  { flag: 'callEndEnabled', label: 'Call End', sound: SoundType.CallEnd },
  { flag: 'aloneInCallEnabled', label: 'Alone In Call', sound: SoundType.AloneInCall },
  { flag: 'outgoingRingtoneEnabled', label: 'Outgoing Ringtone', sound: SoundType.OutgoingRingtone },
];

/**
 * Merges at two levels: the other column keeps its object, and fields of this column that
 * `changes` doesn't name keep their values.
 */
export const withSounds = (
  settings: CallUserSettings,
  column: SoundColumn,
  changes: Partial<CallSoundConfig>,
): CallUserSettings => ({ ...settings, [column]: { ...settings[column], ...changes } });

/** Switches all sounds on or off, the ring included. Whether everything is silent depends only on the flags. */
export function withAllSoundsDisabled(
  settings: CallUserSettings,
  column: SoundColumn,
  isDisabled: boolean,
): CallUserSettings {
  // Switching off and on again turns every flag on, so an earlier mixed choice is not brought
  // back.
  const flags = Object.fromEntries(SOUND_ROWS.map(({ flag }) => [flag, !isDisabled]));
  return withSounds(settings, column, { ...flags, callRingtone: isDisabled ? 0 : ZIB_RING });
}

export const areAllDisabled = (settings: CallUserSettings, column: SoundColumn): boolean =>
  SOUND_ROWS.every(({ flag }) => !settings[column][flag]);
