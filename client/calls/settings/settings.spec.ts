/*
 * Checks plain functions behind the call settings without rendering a component. The sound cases
 * also pin that a change to one column leaves the other as it was.
 */
import { ALL_CALL_SOUNDS } from '@common/sounds/call-sounds';

import { deviceOptions } from './device-options';
import { levelPercent } from './microphone-meter.component';
import { areAllDisabled, withAllSoundsDisabled, withSounds } from './sound-settings';

const SETTINGS = { desktopSoundConfig: ALL_CALL_SOUNDS, mobileSoundConfig: ALL_CALL_SOUNDS };

it('offers the default of the system once, and devices by names that people know', () => {
  const list = [
    ['default', 'Default - Headset'],
    ['a', 'Desk Cam (046d:0825)'],
    ['b', ''],
  ].map(([deviceId, label]) => ({ deviceId, label }) as MediaDeviceInfo);
  expect(deviceOptions(list).map(({ label }) => label)).toEqual([
    'System Default',
    'Desk Cam',
    'Unknown Device',
  ]);
});

// The scale follows decibels, not the raw value: 0.001 is -60 dB and shows 0, -30 dB shows 50, and
// 1 is 0 dB and shows 100. Plain 0 has no finite logarithm, so it has a case of its own.
it.each([
  [0, 0],
  [0.001, 0],
  [10 ** (-30 / 20), 50],
  [1, 100],
])('shows a loudness of %f as %i %%', (loudness, percent) => {
  expect(levelPercent(loudness)).toBe(percent);
});

it('switches all sounds of one kind of device', () => {
  const silent = withAllSoundsDisabled(SETTINGS, 'desktopSoundConfig', true);
  expect([silent.desktopSoundConfig.callRingtone, silent.mobileSoundConfig]).toEqual([0, ALL_CALL_SOUNDS]);
  // The ring doesn't count as a sound that is on.
  const ringing = withSounds(silent, 'desktopSoundConfig', { callRingtone: 1 });
  expect(areAllDisabled(ringing, 'desktopSoundConfig')).toBe(true);
  expect(withAllSoundsDisabled(ringing, 'desktopSoundConfig', false)).toEqual(SETTINGS);
});
