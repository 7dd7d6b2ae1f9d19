import { BehaviorSubject, Observable } from 'rxjs';

import { CallSpeaker } from '../../port/call-port';
import { deviceList } from './device-list';

/** The speaker that the person has chosen. Everything that plays the sound of the call follows it. */
export class SpeakerOutput implements CallSpeaker {
  private readonly selected = new BehaviorSubject('');

  readonly selectedDevice$ = this.selected.asObservable();
  readonly devices$: CallSpeaker['devices$'];

  constructor(changes$: Observable<unknown>) {
    this.devices$ = deviceList('audiooutput', changes$);
  }

  select(deviceId: string): void {
    this.selected.next(deviceId);
  }
}
