/*
 * Opens the camera and the microphone for a try-out and keeps what the visitor chooses meanwhile.
 * start() creates the inputs, feeds their streams and device lists into signals, and then selects
 * and enables the devices; stop() takes this apart, and another start() may follow. The device ids
 * are kept by CallDevices, the switches and the blur by signals here, so neither goes with the
 * opened devices. Selecting, enabling and disabling run through open(), which turns the switch off
 * when a device fails.
 */
import { DestroyRef, Service, computed, effect, inject, signal, untracked } from '@angular/core';
import { Subscription } from 'rxjs';

import { BackgroundFilterKey, isBlurFilter } from '@client/calls/filters/background-filter-key';
import { BackgroundFiltersService } from '@client/calls/filters/background-filters.service';
import { DeviceOption, deviceOptions } from '@client/calls/settings/device-options';
import { CallDevices } from '@client/calls/state/choices/call-devices';
import { DeviceInput } from '@client/calls/webrtc/devices/device-input';
import { SpeakerOutput } from '@client/calls/webrtc/devices/speaker-output';
import { LoggerService } from '@client/core/logging/logger.service';

const NO_DEVICES = deviceOptions([]);
/**
 * Names of the errors with which browsers refuse access to a device, unlike those for a device
 * that is missing or busy. No other error sets permissionDenied.
 */
const REFUSALS = ['NotAllowedError', 'SecurityError'];

/** The devices while they are tried out. */
interface TriedDevices {
  readonly camera: DeviceInput;
  readonly microphone: DeviceInput;
  readonly following: Subscription;
}

/** Lets a visitor see themselves and choose their devices before anybody else sees or hears them. */
@Service({ autoProvided: false })
export class VisitorDevicePreview {
  private readonly choice = inject(CallDevices);
  private readonly filters = inject(BackgroundFiltersService);
  private readonly logger = inject(LoggerService);

  readonly cameras = signal<readonly DeviceOption[]>(NO_DEVICES);
  readonly microphones = signal<readonly DeviceOption[]>(NO_DEVICES);
  readonly speakers = signal<readonly DeviceOption[]>(NO_DEVICES);
  /**
   * Sending sound to a chosen speaker needs setSinkId on media elements, which some browsers lack.
   */
  readonly canPickSpeaker = 'setSinkId' in HTMLMediaElement.prototype;

  readonly cameraId = computed(() => this.choice.selectedCameraId() || 'default');
  readonly microphoneId = computed(() => this.choice.selectedMicrophoneId() || 'default');
  readonly speakerId = computed(() => this.choice.selectedSpeakerId() || 'default');
  readonly blur = signal<BackgroundFilterKey>('none');
  readonly cameraOn = signal(true);
  readonly microphoneOn = signal(true);
  readonly permissionDenied = signal(false);

  private readonly stream = signal<MediaStream | undefined>(undefined);
  /**
   * While the switch is off there is no preview, whatever the stream signal still holds. The
   * picture therefore goes at once, not only when disable() is done.
   */
  readonly previewStream = computed(() => (this.cameraOn() ? this.stream() : undefined));

  /**
   * Set from start() to stop(). Without it, open() and applyBlur() do nothing, so a switch that is
   * flipped earlier is only remembered, and start() acts on it.
   */
  private devices: TriedDevices | undefined;

  constructor() {
    this.filters.loadStoredFilter();
    // Follows the filter, which is read first and so is tracked even before start(). The blur is
    // untracked, as choosing one is no failure. When the visitor picks 'none', the blur is 'none'
    // too by the time this runs, and the camera stays on.
    effect(() => {
      // A blur that fails switches the camera off, so that nobody sees the room by accident. The choice follows.
      if (this.filters.filter() === 'none' && this.devices && untracked(this.blur) !== 'none') {
        this.blur.set('none');
        this.cameraOn.set(false);
      }
    });
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  /** Opens the devices, unless they are open already. */
  start(): void {
    if (this.devices) {
      return;
    }
    // In a call before this one, the visitor may have chosen another blur.
    const key = this.filters.filter();
    // A filter that is no blur counts as 'none' here. The devices aren't set yet, so this only
    // records the key, and applyBlur() further down puts it to work.
    this.selectBlur(isBlurFilter(key) ? key : 'none');

    const [camera, microphone] = [new DeviceInput('video'), new DeviceInput('audio')];
    const speaker = new SpeakerOutput(microphone.mediaStream$);
    // The subscriptions below are added to this one, so that stop() ends them all with a single
    // unsubscribe().
    const following = this.choice.follow({ camera, microphone, speaker });
    following.add(camera.mediaStream$.subscribe((stream) => this.stream.set(stream)));
    following.add(camera.devices$.subscribe((all) => this.cameras.set(deviceOptions(all))));
    following.add(microphone.devices$.subscribe((all) => this.microphones.set(deviceOptions(all))));
    following.add(speaker.devices$.subscribe((all) => this.speakers.set(deviceOptions(all))));
    // Has to come before the calls of open() and applyBlur() below: both look the devices up here,
    // and would return without doing anything.
    this.devices = { camera, microphone, following };

    const { cameraDeviceId, microphoneDeviceId } = this.choice.choice;
    // The devices are selected even when their switches are off, so that the choice is already in
    // place when one is turned on later.
    void this.open('camera', () => camera.select(cameraDeviceId));
    void this.open('microphone', () => microphone.select(microphoneDeviceId));
    this.applyBlur();
    if (this.cameraOn()) {
      void this.open('camera', () => camera.enable());
    }
    if (this.microphoneOn()) {
      void this.open('microphone', () => microphone.enable());
    }
  }

  /** Sets the devices free. What was chosen stays, and holds for the call. */
  stop(): void {
    const { devices } = this;
    // Cleared before anything is released. A call that is still pending and fails now no longer
    // finds its device in open(), so the switches stay as chosen, and the effect can't take the
    // end of the filter for a failed blur.
    this.devices = undefined;
    if (devices) {
      this.filters.end();
      devices.following.unsubscribe();
      devices.camera.release();
      devices.microphone.release();
      this.stream.set(undefined);
    }
  }

  toggleCamera(): void {
    // The switch changes before the camera does, so the page answers at once. If the camera can't
    // be had, open() sets it back to off.
    this.cameraOn.update((isOn) => !isOn);
    void this.open('camera', (camera) => (this.cameraOn() ? camera.enable() : camera.disable()));
  }

  toggleMicrophone(): void {
    this.microphoneOn.update((isOn) => !isOn);
    void this.open('microphone', (device) => (this.microphoneOn() ? device.enable() : device.disable()));
  }

  selectCamera(id: string): void {
    void this.choice.updateCameraSource(id);
    void this.open('camera', (camera) => camera.select(id));
  }

  selectMicrophone(id: string): void {
    void this.choice.updateMicrophoneSource(id);
    void this.open('microphone', (microphone) => microphone.select(id));
  }

  selectSpeaker(id: string): void {
    this.choice.updateSpeakerSource(id);
  }

  selectBlur(key: BackgroundFilterKey): void {
    this.filters.choose(key);
    this.blur.set(key);
    this.applyBlur();
  }

  private applyBlur(): void {
    const key = this.blur();
    if (this.devices) {
      void (isBlurFilter(key) ? this.filters.enableBlur(this.devices, key) : this.filters.disable());
    }
  }

  /** Opens a device. One that can't be had is off. */
  private async open(
    kind: 'camera' | 'microphone',
    act: (device: DeviceInput) => Promise<void>,
  ): Promise<void> {
    const device = this.devices?.[kind];
    if (!device) {
      return;
    }
    const isOn = kind === 'camera' ? this.cameraOn : this.microphoneOn;
    try {
      await act(device);
      // Selecting or disabling can succeed while the device is closed, which says nothing about
      // permission. Only an open device shows that access was granted.
      if (device.isOpen) {
        this.permissionDenied.set(false);
      }
    } catch (error) {
      // During the wait the preview may have been stopped, or started again with new devices. A
      // late failure of an old device must not switch off the new one.
      if (device === this.devices?.[kind]) {
        this.logger.warn('[VisitorDevicePreview] Media unavailable', error);
        isOn.set(false);
        if (REFUSALS.includes((error as Error).name)) {
          this.permissionDenied.set(true);
        }
      }
    }
  }
}
