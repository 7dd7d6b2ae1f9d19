import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { UserSettingsApi } from '@client/core/api/chat/user-settings-api';
import { Loader } from '@client/core/facade/loader';
import { Feedback } from '@client/core/feedback/feedback';
import { ServerEventHandlers } from '@client/core/socket/server-events';
import { SoundNotificationService } from '@client/core/sounds/sound-notification.service';
import { GlobalHalvioUserSettings } from '@common/protocol/chat-records';
import { ALL_CALL_SOUNDS } from '@common/sounds/call-sounds';

import { ChatStore } from '../chat-store';
import { callSounds } from './call-sounds';

/** What the person chose for all their orgs: how calls sound. */
export class GlobalUserSettings {
  private readonly api = inject(UserSettingsApi);
  private readonly feedback = inject(Feedback);
  private readonly sounds = inject(SoundNotificationService);

  private readonly record: Loader<''>;
  private lastSave: Promise<unknown> = Promise.resolve();
  /** The person's latest choice while it is being saved. Events about earlier ones don't know it. */
  private unsaved: GlobalHalvioUserSettings | undefined;
  /** The latest settings that the service has. */
  private saved: GlobalHalvioUserSettings = {};

  constructor(private readonly store: ChatStore) {
    this.record = store.loader({
      read: () => this.api.getGlobalHalvioUserSettings(),
      held: () => store.state.globalHalvioUserSettings(),
      write: (settings) => this.hold(settings),
      failure: 'There was an error getting the user settings.',
      isShown: () => true,
    });
  }

  readonly socketHandlers: ServerEventHandlers = {
    GlobalHalvioUserSettingsUpdated: ({ callUserSettings }) => {
      if (this.isUnsaved()) {
        this.saved = { callUserSettings };
      } else {
        this.hold({ callUserSettings });
      }
    },
  };

  /** Reads the settings. If that fails, calls sound as usual, and nothing counts as the person's own choice. */
  readonly getGlobalHalvioUserSettings = async (): Promise<void> => {
    await this.record.load();
    if (this.record.status() === 'failed') {
      this.switchSounds(this.store.state.globalHalvioUserSettings());
    }
  };

  /**
   * Changes show at once. They need the loaded settings: the request replaces all of them, and the others
   * would be lost.
   */
  readonly updateGlobalHalvioUserSettings = async (settings: GlobalHalvioUserSettings): Promise<void> => {
    const before = this.store.state.globalHalvioUserSettings();
    const belongs = this.store.generation.ofCommand();
    try {
      if (this.record.status() !== 'there' && !before.callUserSettings) {
        void this.getGlobalHalvioUserSettings();
        throw new Error('Your settings are not loaded yet.');
      }
      if (!this.isUnsaved()) {
        this.saved = before;
      }
      this.hold(settings);
      this.unsaved = settings;
      const save = this.lastSave.then(() => belongs() && this.api.updateGlobalHalvioUserSettings(settings));
      this.lastSave = save.catch(() => undefined);
      await save;
    } catch (error) {
      if (belongs()) {
        if (this.store.state.globalHalvioUserSettings() === settings) {
          this.hold(this.saved);
        }
        this.feedback.showError('There was an error updating the user settings.', error);
      }
      throw error;
    } finally {
      if (this.unsaved === settings) {
        this.unsaved = undefined;
      }
    }
  };

  private isUnsaved(): boolean {
    return this.store.state.globalHalvioUserSettings() === this.unsaved;
  }

  private hold(globalHalvioUserSettings: GlobalHalvioUserSettings): void {
    patchState(this.store.state, { globalHalvioUserSettings });
    this.switchSounds(globalHalvioUserSettings);
  }

  private switchSounds({ callUserSettings }: GlobalHalvioUserSettings): void {
    for (const [sound, isEnabled] of callSounds(callUserSettings?.desktopSoundConfig ?? ALL_CALL_SOUNDS)) {
      this.sounds.setSoundEnabled(sound, isEnabled);
    }
  }
}
