import { Component, DestroyRef, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { Feedback } from '@client/core/feedback/feedback';
import { LoggerService } from '@client/core/logging/logger.service';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { BackgroundFilterKey } from '../filters/background-filter-key';
import { Call } from '../port/call-port';
import { CallSettingsSource, DeviceTest, PickedPicture } from './call-choices';
import { CallUserSettingsComponent } from './call-user-settings.component';
import { chosenDevice, shownDevice } from './device-options';

/** Changes devices, background, theme and sounds. Nothing reaches the call before "Save", except for pictures. */
@Component({
  selector: 'halvio-call-settings-dialog',
  imports: [CallUserSettingsComponent, DialogComponent, LoaderComponent],
  template: `
    <vyn-dialog
      [customButtonHandlers]="true"
      [primaryButtonDisabled]="!call()"
      (primaryButtonClicked)="save()"
      (secondaryButtonClicked)="dialog.close()"
      [tertiaryButtonName]="statsButton()"
      (tertiaryButtonClicked)="settings.logStats(!isLoggingStats())"
    >
      @if (call(); as call) {
        <halvio-call-user-settings
          [call]="call"
          [pictures]="pictures()"
          [isUploading]="isUploading()"
          [currentCameraSource]="camera()"
          (currentCameraSourceChange)="camera.set($event); select(call.camera, $event)"
          [currentMicSource]="microphone()"
          (currentMicSourceChange)="microphone.set($event); select(call.microphone, $event)"
          [(currentSpeakerSource)]="speaker"
          [(currentTheme)]="theme"
          [(callUserSettings)]="sounds"
          [currentFilter]="filter()"
          (currentFilterChange)="test?.showFilter($event)"
          (fileSelected)="upload($event)"
          (userImageDeleted)="settings.deletePicture(feedback)"
        />
      } @else if (hasFailed()) {
        <div class="waiting" role="alert">
          Your devices can't be tried out at the moment.
          <button class="vyn-button vyn-secondary" (click)="start()">Try again</button>
        </div>
      } @else {
        <div class="waiting" role="status"><vyn-loader />Opening your devices</div>
      }
    </vyn-dialog>
  `,
  styles: `
    // One height for all tabs, so that they stay where they are.
    halvio-call-user-settings,
    .waiting {
      min-height: min(57vh, 560px);
    }

    .waiting {
      display: grid;
      gap: 12px;
      place-content: center;
      place-items: center;
      color: var(--color-text-secondary);
    }
  `,
})
export class CallSettingsDialog {
  protected readonly dialog = inject(MatDialogRef);
  protected readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);
  private readonly destroyRef = inject(DestroyRef);
  protected readonly settings = inject<{ settings: CallSettingsSource }>(MAT_DIALOG_DATA).settings;

  private readonly before = this.settings.choices();
  protected readonly camera = signal(shownDevice(this.before.cameraDeviceId));
  protected readonly microphone = signal(shownDevice(this.before.microphoneDeviceId));
  protected readonly speaker = signal(shownDevice(this.before.speakerDeviceId));
  protected readonly theme = signal(this.before.theme);
  protected readonly sounds = signal(this.before.callUserSettings);
  protected readonly filter = signal<BackgroundFilterKey>('none');

  protected readonly pictures = toSignal(this.settings.pictures$);
  protected readonly isLoggingStats = toSignal(this.settings.isLoggingStats$, { initialValue: false });
  protected readonly statsButton = computed(() => {
    const act = this.isLoggingStats() ? 'Stop' : 'Start';
    return this.settings.canLogStats ? `${act} Logging Stats` : undefined;
  });
  protected readonly isUploading = signal(false);
  protected readonly hasFailed = signal(false);
  protected readonly call = signal<Call | undefined>(undefined);
  protected test: DeviceTest | undefined;
  private isClosed = false;

  constructor() {
    this.destroyRef.onDestroy(() => this.end());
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
      this.test = test;
      const following = test.filter$.subscribe((key) => this.filter.set(key));
      this.destroyRef.onDestroy(() => following.unsubscribe());
      this.select(test.call.camera, this.camera());
      this.select(test.call.microphone, this.microphone());
      test.showFilter(this.before.filter);
      this.call.set(test.call);
    } catch (error) {
      this.logger.error('[CallSettingsDialog] Failed to open devices to try out', error);
      this.hasFailed.set(true);
    }
  }

  protected select(device: Call['camera' | 'microphone'], deviceId: string): void {
    device
      .select(chosenDevice(deviceId))
      .catch((error: unknown) => this.logger.warn('[CallSettingsDialog] The device can not be used', error));
  }

  protected async upload(picture: PickedPicture): Promise<void> {
    this.isUploading.set(true);
    const isUploaded = await this.settings.uploadPicture(picture, this.feedback);
    this.isUploading.set(false);
    const id = this.pictures()?.userBackgroundImage?.id;
    if (isUploaded && id) {
      this.test?.showFilter(`image-user-${id}`);
    }
  }

  protected save(): void {
    const choices = {
      cameraDeviceId: chosenDevice(this.camera()),
      microphoneDeviceId: chosenDevice(this.microphone()),
      speakerDeviceId: chosenDevice(this.speaker()),
      theme: this.theme(),
      filter: this.filter(),
      callUserSettings: this.sounds(),
    };
    // What the preview has loaded goes on in the call.
    this.end();
    void this.settings.updateCallSettings(choices);
    this.dialog.close();
  }

  private end(): void {
    this.isClosed = true;
    this.test?.end();
    this.test = undefined;
  }
}
