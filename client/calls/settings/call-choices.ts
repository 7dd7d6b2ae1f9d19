import { Observable } from 'rxjs';

import { CallUserSettings } from '@client/chat/screen-state/call-settings-events';
import { Feedback } from '@client/core/feedback/feedback';

import type { CallBackgroundsState } from '../backgrounds/call-backgrounds.facade';
import { PickedPicture } from '../backgrounds/picked-picture';
import { BackgroundFilterKey } from '../filters/background-filter-key';
import { Call } from '../port/call-port';
import type { DeviceChoice } from '../state/choices/call-devices';
import { CallTheme } from '../view/call-theme';

/** All that a person chooses for their calls. */
export interface CallChoices extends DeviceChoice {
  readonly theme: CallTheme;
  readonly filter: BackgroundFilterKey;
  /** The sounds. Visitors have no account to keep them in. */
  readonly callUserSettings?: CallUserSettings;
}

/**
 * What the settings of a call need of the window that holds it. Another window may use this very object, so it has no
 * signals; its toasts show where the person is.
 */
export interface CallSettingsSource {
  readonly pictures$: Observable<CallBackgroundsState | undefined>;
  readonly canLogStats: boolean;
  readonly isLoggingStats$: Observable<boolean>;
  logStats(isOn: boolean): void;
  choices(): CallChoices;
  /** Opens devices to try out. They have to be ended. */
  test(feedback: Feedback): Promise<DeviceTest>;
  updateCallSettings(choices: CallChoices): Promise<void>;
  /** Uploads a picture and gives the background that it is now; nothing if that has failed. */
  uploadPicture(picture: PickedPicture, feedback: Feedback): Promise<BackgroundFilterKey | undefined>;
  deletePicture(feedback: Feedback): Promise<boolean>;
}

/** Devices and a background that are being tried out, which nobody else sees or hears. */
export interface DeviceTest {
  readonly call: Call;
  /** The background that shows; `none` again if the chosen one can't be shown. */
  readonly filter$: Observable<BackgroundFilterKey>;
  showFilter(key: BackgroundFilterKey): void;
  end(): void;
}
