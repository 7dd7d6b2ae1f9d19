/*
 * Checks how `ChosenDevice` steers a call's camera while the list of devices changes. A subject
 * plays the browser's list and `select` records the ids it gets, so a test pushes a list and reads
 * at once what the call was told.
 */
import { BehaviorSubject } from 'rxjs';

import { LoggerService } from '@client/core/logging/logger.service';

import { ChosenDevice } from './chosen-device';

const device = (deviceId: string, label = deviceId.toUpperCase()) => ({ deviceId, label }) as MediaDeviceInfo;
const BUILT_IN = device('built-in');
const DESK = device('desk');

function start(chosen: string) {
  localStorage.clear();
  const logger = { debug: () => undefined } as unknown as LoggerService;
  const devices$ = new BehaviorSubject<readonly MediaDeviceInfo[]>([BUILT_IN, DESK]);
  const selected: string[] = [];
  const camera = new ChosenDevice('camera', logger);
  // Following comes before choosing, because `choose` takes the label to store from the list
  // learned here. Nothing is chosen yet when the first list arrives, so `selected` stays empty.
  camera.follow({ devices$, select: (id) => void selected.push(id) });
  camera.choose(chosen);
  return { camera, devices$, selected, again: () => new ChosenDevice('camera', logger) };
}

it('leaves a device that is unplugged and returns to it, without forgetting the choice', () => {
  const { camera, devices$, selected } = start('desk');
  devices$.next([BUILT_IN]);
  expect([selected, camera.id()]).toEqual([[''], 'desk']);
  devices$.next([BUILT_IN, DESK]);
  expect([selected, camera.id()]).toEqual([['', 'desk'], 'desk']);
});

it('knows a device by its name when its id has changed', () => {
  const { camera, devices$, selected, again } = start('desk');
  // No id matches 'desk' any more, but the stored label 'DESK' does. The new id then replaces the
  // old one in storage, where `again` reads it.
  devices$.next([BUILT_IN, device('new-id', 'DESK')]);
  expect([selected, camera.id(), again().id()]).toEqual([['new-id'], 'new-id', 'new-id']);
});

it.each([
  ['browsers hide the names of devices', 'desk', [device('x', ''), BUILT_IN]],
  ['no device is listed', 'desk', []],
  ['the choice is left to the system', 'default', [BUILT_IN]],
])('changes nothing while %s', (_, chosen, devices) => {
  const { devices$, selected } = start(chosen);
  devices$.next(devices);
  expect(selected).toEqual([]);
});
