import { BehaviorSubject, Observable } from 'rxjs';

import { CallSpeaker } from '../../port/call-port';
import { deviceList } from './device-list';

/** Which speaker the person wants to hear the call on. Whatever plays the sound follows it. */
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
