import { Component, DestroyRef, computed, inject, linkedSignal, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';

import { Feedback } from '@client/core/feedback/feedback';
import { LoggerService } from '@client/core/logging/logger.service';

import { BackgroundFilterKey } from '../filters/background-filter-key';
import { Call } from '../port/call-port';
import { CallChoices, DeviceTest, PickedPicture } from './call-choices';
import { CallUserSettingsComponent } from './call-user-settings.component';
import { chosenDevice, shownDevice } from './device-options';
import { MemberCallSettings } from './member-call-settings.service';

/** The page of the account settings for calls. Each choice counts at once, also in a call that is running. */
@Component({
  selector: 'halvio-call-settings-page',
  imports: [CallUserSettingsComponent],
  template: `
    <halvio-call-user-settings
      [call]="test()?.call"
      [hasFailed]="hasFailed()"
      [pictures]="pictures()"
      [isUploading]="isUploading()"
      [currentCameraSource]="shownDevice(choices().cameraDeviceId)"
      (currentCameraSourceChange)="chooseDevice('camera', $event)"
      [currentMicSource]="shownDevice(choices().microphoneDeviceId)"
      (currentMicSourceChange)="chooseDevice('microphone', $event)"
      [currentSpeakerSource]="shownDevice(choices().speakerDeviceId)"
      (currentSpeakerSourceChange)="change({ speakerDeviceId: chosenDevice($event) })"
      [currentTheme]="choices().theme"
      (currentThemeChange)="change({ theme: $event })"
      [callUserSettings]="choices().callUserSettings"
      (callUserSettingsChange)="change({ callUserSettings: $event })"
      [currentFilter]="filter()"
      (currentFilterChange)="chooseFilter($event)"
      (fileSelected)="upload($event)"
      (userImageDeleted)="settings.deletePicture(feedback)"
      (retry)="start()"
    />
  `,
  styles: `
    :host {
      display: block;
      max-width: 560px;
    }
  `,
})
export class CallSettingsPageComponent {
  protected readonly settings = inject(MemberCallSettings);
  protected readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);

  protected readonly shownDevice = shownDevice;
  protected readonly chosenDevice = chosenDevice;
  protected readonly choices = computed(() => this.settings.choices());
  protected readonly pictures = toSignal(this.settings.pictures$);
  protected readonly test = signal<DeviceTest | undefined>(undefined);
  protected readonly hasFailed = signal(false);
  protected readonly isUploading = signal(false);
  /** The background in the preview. A running call has it only once it can be shown there. */
  protected readonly filter = linkedSignal(computed(() => this.choices().filter));
  /** The one to go back to if a choice can't be shown. */
  private filterBefore: BackgroundFilterKey | undefined;
  private readonly destroyRef = inject(DestroyRef);
  private isClosed = false;
  private last = Promise.resolve();

  constructor() {
    this.settings.recallBackground();
    this.destroyRef.onDestroy(() => {
      this.isClosed = true;
      this.test()?.end();
    });
    void this.start();
  }

  protected async start(): Promise<void> {
    this.hasFailed.set(false);
    try {
      const test = await this.settings.test(this.feedback);
      if (this.isClosed) {
        test.end();
        return;
      }
      const { cameraDeviceId, microphoneDeviceId, filter } = this.choices();
      this.select(test.call.camera, cameraDeviceId);
      this.select(test.call.microphone, microphoneDeviceId);
      this.test.set(test);
      test.filter$.pipe(takeUntilDestroyed(this.destroyRef)).subscribe((key) => this.follow(key));
      this.showFilter(filter);
    } catch (error) {
      this.logger.error('[CallSettingsPage] Failed to open devices to try out', error);
      this.hasFailed.set(true);
    }
  }

  protected chooseDevice(kind: 'camera' | 'microphone', shown: string): void {
    const deviceId = chosenDevice(shown);
    const device = this.test()?.call[kind];
    if (device) {
      this.select(device, deviceId);
    }
    this.change(kind === 'camera' ? { cameraDeviceId: deviceId } : { microphoneDeviceId: deviceId });
  }

  protected chooseFilter(filter: BackgroundFilterKey): void {
    this.showFilter(filter, this.choices().filter);
    this.change({ filter });
  }

  /** One after the other, each on top of what holds by then, so that two quick choices don't undo each other. */
  protected change(change: Partial<CallChoices>): void {
    this.last = this.last
      .then(() => this.settings.updateCallSettings({ ...this.settings.choices(), ...change }))
      .catch((error: unknown) => this.logger.warn('[CallSettingsPage] A choice has failed', error));
  }

  protected async upload(picture: PickedPicture): Promise<void> {
    this.isUploading.set(true);
    const isUploaded = await this.settings.uploadPicture(picture, this.feedback);
    this.isUploading.set(false);
    const id = this.pictures()?.userBackgroundImage?.id;
    if (isUploaded && id) {
      this.chooseFilter(`image-user-${id}`);
    }
  }

  private showFilter(shown: BackgroundFilterKey, before?: BackgroundFilterKey): void {
    this.filter.set(shown);
    this.filterBefore = before;
    this.test()?.showFilter(shown);
  }

  /** A choice that failed is taken back. What was chosen earlier stays, even if it can't be shown just now. */
  private follow(key: BackgroundFilterKey): void {
    const before = this.filterBefore;
    if (key !== this.filter() && before) {
      this.showFilter(before);
      this.change({ filter: before });
    }
  }

  private select(device: Call['camera' | 'microphone'], deviceId: string): void {
    device
      .select(deviceId)
      .catch((error: unknown) => this.logger.warn('[CallSettingsPage] The device can not be used', error));
  }
}
