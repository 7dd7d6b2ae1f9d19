import { BehaviorSubject } from 'rxjs';

import { CallCamera, CallInput, CameraFilter, CameraFilterError } from '../../port/call-port';
import { deviceList } from './device-list';
import { MediaSource } from './media-source';

/** The camera or the microphone of the own session. */
export class DeviceInput extends MediaSource implements CallCamera {
  private readonly selected = new BehaviorSubject('');
  private constraints: MediaTrackConstraints = {};
  private filter: CameraFilter | undefined;
  /** Ends what lies behind a filtered stream, by that stream. */
  private readonly sources = new WeakMap<MediaStream, () => void>();

  readonly selectedDevice$ = this.selected.asObservable();
  readonly devices$: CallInput['devices$'];

  constructor(kind: 'audio' | 'video', staysOpen = () => false) {
    super({
      open: async () => {
        const { filter } = this;
        const input = await openDevice(kind, this.constraints, this.selected.value);
        return filter ? this.passThrough(filter, input) : input;
      },
      close: (stream) => this.sources.get(stream)?.(),
      staysOpen,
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

  async setFilter(filter: CameraFilter | undefined): Promise<void> {
    this.filter = filter;
    await this.restart();
  }

  private async passThrough(filter: CameraFilter, input: MediaStream): Promise<MediaStream> {
    const end = () => input.getTracks().forEach((track) => track.stop());
    try {
      const { stream, stop } = await filter(input);
      this.sources.set(stream, () => {
        stop();
        end();
      });
      return stream;
    } catch (error) {
      end();
      throw new CameraFilterError('The filter of the camera has failed', { cause: error });
    }
  }
}

/** A chosen device that is missing is replaced by what the browser would take. */
async function openDevice(
  kind: 'audio' | 'video',
  constraints: MediaTrackConstraints,
  deviceId: string,
): Promise<MediaStream> {
  const open = (chosen: MediaTrackConstraints) =>
    navigator.mediaDevices.getUserMedia({ [kind]: { ...constraints, ...chosen } });
  if (!deviceId) {
    return open({});
  }
  try {
    // Exactly this device: browsers ignore a mere wish for a microphone.
    return await open({ deviceId: { exact: deviceId } });
  } catch (error) {
    if ((error as Partial<Error> | undefined)?.name === 'OverconstrainedError') {
      return open({});
    }
    throw error;
  }
}
