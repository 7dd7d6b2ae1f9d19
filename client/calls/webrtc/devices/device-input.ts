import { BehaviorSubject } from 'rxjs';

import { CallInput } from '../../port/call-port';
import { deviceList } from './device-list';
import { MediaSource } from './media-source';

/** The camera or the microphone of the own session. */
export class DeviceInput extends MediaSource implements CallInput {
  private readonly selected = new BehaviorSubject('');
  private constraints: MediaTrackConstraints = {};

  readonly selectedDevice$ = this.selected.asObservable();
  readonly devices$: CallInput['devices$'];

  constructor(kind: 'audio' | 'video') {
    super({
      // A chosen device that is missing is replaced by what the browser would take.
      open: () =>
        navigator.mediaDevices.getUserMedia({
          [kind]: { ...this.constraints, deviceId: { ideal: this.selected.value } },
        }),
      staysOpen: kind === 'audio',
      isReplaceable: true,
    });
    this.devices$ = deviceList(`${kind}input`, this.mediaStream$);
  }

  async select(deviceId: string): Promise<void> {
    if (deviceId !== this.selected.value) {
      this.selected.next(deviceId);
      await this.reopen();
    }
  }

  setDefaultConstraints(constraints: MediaTrackConstraints): void {
    this.constraints = constraints;
  }
}
