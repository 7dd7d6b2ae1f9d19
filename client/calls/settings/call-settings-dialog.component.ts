/*
 * Edits a draft of the call settings while a preview call tries the devices out. The signals start
 * from one snapshot of the stored choices, and changed devices and backgrounds also go to the
 * `DeviceTrial`, so that they can be seen and heard before they count. The background takes a
 * detour: the trial reports through `filter$` which one it shows, and `begin` copies that into the
 * draft. `save` collects the draft, ends the trial and hands the draft to the settings source,
 * whereas closing just drops it.
 */
import { Component, DestroyRef, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';

import { PickedPicture } from '../backgrounds/picked-picture';
import { BackgroundFilterKey } from '../filters/background-filter-key';
import { CallSettingsSource, DeviceTest } from './call-choices';
import { CallUserSettingsComponent } from './call-user-settings.component';
import { chosenDevice, shownDevice } from './device-options';
import { DeviceTrial } from './device-trial';

/** Changes devices, background, theme and sounds. Nothing reaches the call before "Save", except for pictures. */
@Component({
  selector: 'halvio-call-settings-dialog',
  imports: [CallUserSettingsComponent, DialogComponent, LoadStateComponent],
  template: `
    <vyn-dialog
      [customButtonHandlers]="true"
      [primaryButtonDisabled]="!trial.test()"
      (primaryButtonClicked)="save()"
      (secondaryButtonClicked)="dialog.close()"
      [tertiaryButtonName]="statsButton()"
      (tertiaryButtonClicked)="settings.logStats(!isLoggingStats())"
    >
      @if (trial.test(); as test) {
        <halvio-call-user-settings
          [call]="test.call"
          [pictures]="trial.pictures()"
          [isUploading]="trial.isUploading()"
          [currentCameraSource]="camera()"
          (currentCameraSourceChange)="camera.set($event); trial.select('camera', chosenDevice($event))"
          [currentMicSource]="microphone()"
          (currentMicSourceChange)="microphone.set($event); trial.select('microphone', chosenDevice($event))"
          [(currentSpeakerSource)]="speaker"
          [(currentTheme)]="theme"
          [(callUserSettings)]="sounds"
          [currentFilter]="filter()"
          (currentFilterChange)="trial.showFilter($event)"
          (fileSelected)="upload($event)"
          (userImageDeleted)="trial.deletePicture()"
        />
      } @else {
        <vyn-load-state
          loading="Opening your devices"
          failure="Your devices can't be tried out at the moment."
          [status]="trial.hasFailed() ? 'failed' : 'loading'"
          (retry)="trial.start()"
        />
      }
    </vyn-dialog>
  `,
  styles: `
    // One height for all tabs, so that they stay where they are.
    halvio-call-user-settings,
    vyn-load-state {
      box-sizing: border-box;
      min-height: min(57vh, 560px);
    }

    vyn-load-state {
      display: grid;
      place-content: center;
    }
  `,
})
export class CallSettingsDialog {
  protected readonly dialog = inject(MatDialogRef);
  private readonly destroyRef = inject(DestroyRef);
  protected readonly settings = inject<{ settings: CallSettingsSource }>(MAT_DIALOG_DATA).settings;

  /**
   * Read once when the dialog opens and not followed afterwards. The signals below copy their
   * start values from it, and `begin` takes the stored background from it once the preview is
   * there.
   */
  private readonly before = this.settings.choices();
  protected readonly chosenDevice = chosenDevice;
  protected readonly camera = signal(shownDevice(this.before.cameraDeviceId));
  protected readonly microphone = signal(shownDevice(this.before.microphoneDeviceId));
  protected readonly speaker = signal(shownDevice(this.before.speakerDeviceId));
  protected readonly theme = signal(this.before.theme);
  protected readonly sounds = signal(this.before.callUserSettings);
  /**
   * Stays 'none' until `begin` runs. A save before that would replace the stored background, so
   * the primary button is disabled while there is no test; the test is set in the same synchronous
   * stretch that calls `begin`.
   */
  protected readonly filter = signal<BackgroundFilterKey>('none');
  protected readonly trial = new DeviceTrial(this.settings, (test) => this.begin(test));

  protected readonly isLoggingStats = toSignal(this.settings.isLoggingStats$, { initialValue: false });
  protected readonly statsButton = computed(() => {
    const act = this.isLoggingStats() ? 'Stop' : 'Start';
    return this.settings.canLogStats ? `${act} Logging Stats` : undefined;
  });

  constructor() {
    void this.trial.start();
  }

  private begin({ filter$ }: DeviceTest): void {
    // This runs after an await, outside the injection context, so the `DestroyRef` has to be
    // passed in. Subscribing delivers the current 'none' at once; the next line then sends the
    // stored background through the same stream. If a background can't be shown, 'none' arrives
    // here too.
    filter$.pipe(takeUntilDestroyed(this.destroyRef)).subscribe((key) => this.filter.set(key));
    this.trial.showFilter(this.before.filter);
  }

  protected async upload(picture: PickedPicture): Promise<void> {
    // Gives `undefined` if the upload failed, and then the background shown so far stays. A new
    // picture reaches the draft through `filter$`, not by setting `filter` here.
    const filter = await this.trial.upload(picture);
    if (filter) {
      this.trial.showFilter(filter);
    }
  }

  protected save(): void {
    // Turns shown ids back into stored ones: 'default' becomes an empty id, while an id such as
    // 'cam1' stays as it is.
    const choices = {
      cameraDeviceId: chosenDevice(this.camera()),
      microphoneDeviceId: chosenDevice(this.microphone()),
      speakerDeviceId: chosenDevice(this.speaker()),
      theme: this.theme(),
      filter: this.filter(),
      callUserSettings: this.sounds(),
    };
    // What the preview has loaded goes on in the call.
    this.trial.end();
    void this.settings.updateCallSettings(choices);
    // Closes without waiting for the update, which runs on by itself. Destroying the dialog calls
    // `trial.end` a second time, which does nothing by then.
    this.dialog.close();
  }
}
