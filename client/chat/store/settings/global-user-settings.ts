import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { InternalChatV1Api } from '@client/core/api/chat/internal-chat-v1-api';
import { Feedback } from '@client/core/feedback/feedback';
import { GlobalHalvioUserSettings } from '@client/core/records/chat-records';
import { SoundNotificationService } from '@client/core/sounds/sound-notification.service';
import { ALL_CALL_SOUNDS } from '@common/sounds/call-sounds';

import { ChatStore } from '../chat-store';
import { ChatSocketHandlers } from '../socket/chat-socket';
import { callSounds } from './call-sounds';

/** What the person chose for all their orgs: how calls sound. */
export class GlobalUserSettings {
  private readonly api = inject(InternalChatV1Api);
  private readonly feedback = inject(Feedback);
  private readonly sounds = inject(SoundNotificationService);

  private isKnown = false;

  constructor(private readonly store: ChatStore) {}

  readonly socketHandlers: ChatSocketHandlers = {
    GlobalHalvioUserSettingsUpdated: ({ callUserSettings }) => this.hold({ callUserSettings }),
  };

  /** Without an answer calls sound as usual, and nothing counts as the person's choice. */
  readonly getGlobalHalvioUserSettings = async (): Promise<void> => {
    const belongs = this.store.generation.ofRead();
    try {
      const settings = await this.api.getGlobalHalvioUserSettings();
      if (belongs()) {
        this.hold(settings);
      }
    } catch (error) {
      if (belongs()) {
        this.feedback.showError('There was an error getting the user settings.', error);
        this.switchSounds(this.store.state.globalHalvioUserSettings());
      }
    }
  };

  /** Shows at once. Whoever changed one sound without knowing the others would lose those. */
  readonly updateGlobalHalvioUserSettings = async (settings: GlobalHalvioUserSettings): Promise<void> => {
    const before = this.store.state.globalHalvioUserSettings();
    const belongs = this.store.generation.ofCommand();
    try {
      if (!this.isKnown) {
        void this.getGlobalHalvioUserSettings();
        throw new Error('Your settings are not loaded yet.');
      }
      this.hold(settings);
      await this.api.updateGlobalHalvioUserSettings(settings);
    } catch (error) {
      if (belongs() && this.store.state.globalHalvioUserSettings() === settings) {
        this.hold(before);
      }
      this.feedback.showError('There was an error updating the user settings.', error);
      throw error;
    }
  };

  forget(): void {
    this.isKnown = false;
  }

  private hold(globalHalvioUserSettings: GlobalHalvioUserSettings): void {
    this.isKnown = true;
    patchState(this.store.state, { globalHalvioUserSettings });
    this.switchSounds(globalHalvioUserSettings);
  }

  private switchSounds({ callUserSettings }: GlobalHalvioUserSettings): void {
    for (const [sound, isEnabled] of callSounds(callUserSettings?.desktopSoundConfig ?? ALL_CALL_SOUNDS)) {
      this.sounds.setSoundEnabled(sound, isEnabled);
    }
  }
}
