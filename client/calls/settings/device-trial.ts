/*
 * Owns one preview at a time for a settings view, from opening the devices to leaving the call.
 * `start` gets a test from the settings source, applies the stored devices and then tells the
 * owner through `started`; `select` and `showFilter` act on that test and do nothing while there
 * is none. `end` is final: it sets a flag that also reaches a start still under way. After a
 * failure, `start` can be called again.
 */
import { DestroyRef, Signal, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import { Feedback } from '@client/core/feedback/feedback';
import { LoggerService } from '@client/core/logging/logger.service';

import type { CallBackgroundsState } from '../backgrounds/call-backgrounds.facade';
import { PickedPicture } from '../backgrounds/picked-picture';
import { BackgroundFilterKey } from '../filters/background-filter-key';
import { CallSettingsSource, DeviceTest } from './call-choices';

/** Tries devices and pictures out while settings are open. Create it in a field: it uses `inject`. */
export class DeviceTrial {
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);

  readonly test = signal<DeviceTest | undefined>(undefined);
  readonly hasFailed = signal(false);
  readonly pictures: Signal<CallBackgroundsState | undefined>;
  readonly isUploading = signal(false);
  private hasEnded = false;

  constructor(
    private readonly settings: CallSettingsSource,
    private readonly started: (test: DeviceTest) => void,
  ) {
    // `toSignal` needs the injection context too, and ends its subscription together with the
    // owner.
    this.pictures = toSignal(settings.pictures$);
    inject(DestroyRef).onDestroy(() => this.end());
  }

  async start(): Promise<void> {
    this.hasFailed.set(false);
    try {
      const test = await this.settings.test(this.feedback);
      // The view may have closed while the devices were being opened. `end` found no test then, so
      // the late one has to be ended here, or its call would stay open.
      if (this.hasEnded) {
        test.end();
      } else {
        // Comes first because `select` and `showFilter` reach the call through this signal. Before
        // it is set, the stored devices and the background that the owner asks for in `started`
        // would be ignored.
        this.test.set(test);
        const { cameraDeviceId, microphoneDeviceId } = this.settings.choices();
        this.select('camera', cameraDeviceId);
        this.select('microphone', microphoneDeviceId);
        this.started(test);
      }
    } catch (error) {
      this.logger.error('[DeviceTrial] Failed to open devices to try out', error);
      this.hasFailed.set(true);
    }
  }

  select(kind: 'camera' | 'microphone', deviceId: string): void {
    // Without a test the whole chain is skipped, including `catch`. A device that can't be used is
    // just logged, and the preview goes on.
    this.test()
      ?.call[kind].select(deviceId)
      .catch((error: unknown) => this.logger.warn('[DeviceTrial] The device can not be used', error));
  }

  showFilter(key: BackgroundFilterKey): void {
    if (!this.hasEnded) {
      this.test()?.showFilter(key);
    }
  }

  /** Uploads a picture and gives the background that it is now; nothing if that has failed. */
  async upload(picture: PickedPicture): Promise<BackgroundFilterKey | undefined> {
    this.isUploading.set(true);
    const filter = await this.settings.uploadPicture(picture, this.feedback);
    this.isUploading.set(false);
    return filter;
  }

  deletePicture(): void {
    void this.settings.deletePicture(this.feedback);
  }

  end(): void {
    // Can be called twice, by the owner on saving and then on destruction, but the test is ended
    // once.
    if (!this.hasEnded) {
      this.hasEnded = true;
      this.test()?.end();
    }
  }
}
