/*
 * Joins the stores for devices, background, layout and statistics into one source of call
 * settings. `choices` reads the current state from them, `test` builds a separate call with its
 * own background for a preview, and `updateCallSettings` writes choices back in a set order. What
 * `test` returns belongs to the caller, who has to call its `end`, or the call and the
 * subscription to its devices stay open. An upload gives back a key that can be chosen as
 * background, and a deletion makes the background choice forget the picture.
 */
import { Service, computed, inject } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { BehaviorSubject } from 'rxjs';

import { Feedback } from '@client/core/feedback/feedback';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { LoggerService } from '@client/core/logging/logger.service';

import { CallBackgroundsFacade } from '../backgrounds/call-backgrounds.facade';
import { PickedPicture } from '../backgrounds/picked-picture';
import { CallLayout } from '../dock/call-layout';
import { BackgroundFilterKey, blurLevelOf, isBlurFilter } from '../filters/background-filter-key';
import { filterFolder } from '../filters/background-filters.service';
import { CameraBackground } from '../filters/camera-background';
import { StreamApiService } from '../kit/stream-api.service';
import { CallStore } from '../state/call-store';
import { CallDevices } from '../state/choices/call-devices';
import { CallFilter } from '../state/choices/call-filter';
import { CallStatistics } from '../statistics/call-statistics';
import { CallChoices, CallSettingsSource, DeviceTest } from './call-choices';

/**
 * The choices for calls that every browser has, also without an account: what they are, how they are tried out, and
 * how they come into force.
 */
@Service()
export class CallSettings implements CallSettingsSource {
  private readonly isVisitor = inject(CallStore).state.isVisitor;
  private readonly logger = inject(LoggerService);
  private readonly stream = inject(StreamApiService);
  private readonly backgrounds = inject(CallBackgroundsFacade);
  private readonly layout = inject(CallLayout);
  private readonly devices = inject(CallDevices);
  private readonly background = inject(CallFilter);
  private readonly statistics = inject(CallStatistics);
  private readonly folder = filterFolder(inject(LocationConfigService));

  readonly isLoggingStats$ = toObservable(this.statistics.isRecordingStats);
  readonly pictures$ = toObservable(
    computed(() => (this.isVisitor() ? undefined : this.backgrounds.state())),
  );

  get canLogStats(): boolean {
    return this.statistics.canLogStats();
  }

  logStats(isOn: boolean): void {
    // The method is picked by name but still called on `statistics`, so it keeps its `this`.
    this.statistics[isOn ? 'startRecordingStats' : 'stopRecordingStats']();
  }

  choices(): CallChoices {
    return {
      ...this.devices.choice,
      theme: this.layout.theme(),
      filter: this.background.filter(),
    };
  }

  /**
   * Loading the pictures is started but not awaited, so the preview doesn't wait for them; they
   * arrive through `pictures$`. If the call can't be had, the promise rejects and the caller has
   * to handle that.
   */
  async test(feedback: Feedback): Promise<DeviceTest> {
    if (!this.isVisitor()) {
      void this.backgrounds.loadUserBackgroundImage();
      void this.backgrounds.loadBackgroundImages();
    }
    const call = await this.stream.getChannellessCall();
    const learning = this.devices.learn(call);
    const filter$ = new BehaviorSubject<BackgroundFilterKey>('none');
    // Runs when a background can't be shown. Sending 'none' takes back the key that `showFilter`
    // had announced, so that whoever listens to `filter$` learns what the preview really has.
    const background = new CameraBackground(this.folder, this.logger, () => {
      filter$.next('none');
      feedback.showError("This background can't be shown.");
      // Switches the camera on without a background, since nobody else sees the preview.
      call.camera.enable().catch(() => undefined);
    });
    return {
      call,
      filter$,
      showFilter: (key) => {
        // The key is announced before the background is there, so the selection follows the click
        // at once. A failure corrects it later through the callback above.
        filter$.next(key);
        if (key === 'none') {
          void background.clear();
        } else {
          // A function, so that an image address is looked up just for picture keys and not for
          // blur keys, which go on as a level.
          const picture = () => ({ picture: this.background.resolveImageUrl(key) });
          void background.show(call, isBlurFilter(key) ? { blur: blurLevelOf(key) } : picture());
        }
      },
      end: () => {
        learning.unsubscribe();
        background.end();
        void call.leave();
      },
    };
  }

  async updateCallSettings(choices: CallChoices): Promise<void> {
    // Has to be read before the changes below, because `changeFilter` compares with it to leave an
    // unchanged background alone.
    const before = this.choices();
    this.layout.updateTheme(choices.theme);
    this.devices.updateSpeakerSource(choices.speakerDeviceId);
    await this.devices.updateMicrophoneSource(choices.microphoneDeviceId);
    const changeCamera = () => this.devices.updateCameraSource(choices.cameraDeviceId);
    const changeFilter = () =>
      choices.filter === before.filter ? undefined : this.background.updateFilter(choices.filter);
    // Another camera goes on air only with the new background, and the old one never without any.
    const steps = choices.filter === 'none' ? [changeCamera, changeFilter] : [changeFilter, changeCamera];
    // One step after the other, each awaited. With a picture chosen, the background comes first
    // and then the camera; with 'none', the camera comes first. If a step rejects, the later ones
    // don't run, while the theme and the speaker have been changed already.
    for (const change of steps) {
      await change();
    }
  }

  async uploadPicture(
    { base64, name }: PickedPicture,
    feedback: Feedback,
  ): Promise<BackgroundFilterKey | undefined> {
    const isUploaded = await this.backgrounds.uploadUserBackgroundImage(base64, name, feedback);
    // Read after the upload, when the state can hold the new picture. An id of 42 gives the key
    // `image-user-42`; a failed upload or a missing id gives `undefined`.
    const id = this.backgrounds.state().userBackgroundImage?.id;
    return isUploaded && id ? `image-user-${id}` : undefined;
  }

  async deletePicture(feedback: Feedback): Promise<boolean> {
    // Taken before the deletion, since the state may no longer hold the picture afterwards, and
    // `forgetPicture` needs to know which one it was.
    const { id = '' } = this.backgrounds.state().userBackgroundImage ?? {};
    const isDeleted = await this.backgrounds.deleteUserBackgroundImage(feedback);
    if (isDeleted) {
      this.background.forgetPicture(id);
    }
    return isDeleted;
  }
}
