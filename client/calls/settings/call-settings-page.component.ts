import { Component, DestroyRef, computed, inject, linkedSignal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { LoggerService } from '@client/core/logging/logger.service';

import { PickedPicture } from '../backgrounds/picked-picture';
import { BackgroundFilterKey } from '../filters/background-filter-key';
import { CallChoices, DeviceTest } from './call-choices';
import { CallUserSettingsComponent } from './call-user-settings.component';
import { chosenDevice, shownDevice } from './device-options';
import { DeviceTrial } from './device-trial';
import { MemberCallSettings } from './member-call-settings.service';

/** The page of the account settings for calls. Each choice counts at once, also in a call that is running. */
@Component({
  selector: 'halvio-call-settings-page',
  imports: [CallUserSettingsComponent],
  template: `
    <halvio-call-user-settings
      [call]="trial.test()?.call"
      [hasFailed]="trial.hasFailed()"
      [pictures]="trial.pictures()"
      [isUploading]="trial.isUploading()"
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
      (userImageDeleted)="trial.deletePicture()"
      (retry)="trial.start()"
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
  private readonly settings = inject(MemberCallSettings);
  private readonly logger = inject(LoggerService);
  private readonly destroyRef = inject(DestroyRef);

  protected readonly shownDevice = shownDevice;
  protected readonly chosenDevice = chosenDevice;
  protected readonly choices = computed(() => this.settings.choices());
  protected readonly trial = new DeviceTrial(this.settings, (test) => this.begin(test));
  /** The background in the preview. A running call has it only once it can be shown there. */
  protected readonly filter = linkedSignal(computed(() => this.choices().filter));
  /** The background to return to if the chosen one can't be shown. */
  private filterBefore: BackgroundFilterKey | undefined;
  private last = Promise.resolve();

  constructor() {
    this.settings.recallBackground();
    void this.trial.start();
  }

  private begin({ filter$ }: DeviceTest): void {
    filter$.pipe(takeUntilDestroyed(this.destroyRef)).subscribe((key) => this.follow(key));
    this.showFilter(this.choices().filter);
  }

  protected chooseDevice(kind: 'camera' | 'microphone', shown: string): void {
    const deviceId = chosenDevice(shown);
    this.trial.select(kind, deviceId);
    this.change(kind === 'camera' ? { cameraDeviceId: deviceId } : { microphoneDeviceId: deviceId });
  }

  protected chooseFilter(filter: BackgroundFilterKey): void {
    this.showFilter(filter, this.choices().filter);
    this.change({ filter });
  }

  /**
   * Saves one change after the other, each on top of what holds by then, so that two quick choices don't undo each
   * other.
   */
  protected change(change: Partial<CallChoices>): void {
    this.last = this.last
      .then(() => this.settings.updateCallSettings({ ...this.settings.choices(), ...change }))
      .catch((error: unknown) => this.logger.warn('[CallSettingsPage] A choice has failed', error));
  }

  protected async upload(picture: PickedPicture): Promise<void> {
    const filter = await this.trial.upload(picture);
    if (filter) {
      this.chooseFilter(filter);
    }
  }

  private showFilter(shown: BackgroundFilterKey, before?: BackgroundFilterKey): void {
    this.filter.set(shown);
    this.filterBefore = before;
    this.trial.showFilter(shown);
  }

  /** A choice that failed is taken back. What was chosen earlier stays, even if it can't be shown just now. */
  private follow(key: BackgroundFilterKey): void {
    const before = this.filterBefore;
    if (key !== this.filter() && before) {
      this.showFilter(before);
      this.change({ filter: before });
    }
  }
}
