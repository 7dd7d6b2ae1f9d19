import { Observable, defer, fromEvent, map, merge, startWith, switchMap } from 'rxjs';

/**
 * Emits the devices of one kind: at first, whenever one comes or goes, and after `changes$`, which may reveal their
 * names.
 */
export function deviceList(
  kind: MediaDeviceKind,
  changes$: Observable<unknown>,
): Observable<readonly MediaDeviceInfo[]> {
  return defer(() => merge(fromEvent(navigator.mediaDevices, 'devicechange'), changes$)).pipe(
    startWith(undefined),
    switchMap(() => navigator.mediaDevices.enumerateDevices()),
    map((devices) => devices.filter((device) => device.kind === kind)),
  );
}
