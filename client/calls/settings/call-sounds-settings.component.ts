/*
 * Edits the sound settings of calls in one column for the desktop and one for phones, and plays
 * sounds as samples. Each change computes new settings from the current ones and puts them into
 * the `callSettings` model, which passes them to the parent; nothing is saved here. Playback is
 * separate from that: `playingSound` holds the one sample that is running, and `playSound` and
 * `stop` keep it in step with the sound service.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, DestroyRef, inject, model, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';

import { CallUserSettings } from '@client/chat/screen-state/call-settings-events';
import { SoundNotificationService } from '@client/core/sounds/sound-notification.service';
import { SoundType } from '@client/core/sounds/sound-type';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Pause_Fill, Play_Fill } from '@client/ui-kit/icons';
import { SelectComponent } from '@client/ui-kit/select/select.component';

import {
  SOUND_ROWS,
  SoundColumn,
  SoundFlag,
  ZIB_RING,
  areAllDisabled,
  withAllSoundsDisabled,
  withSounds,
} from './sound-settings';

/** The sounds of calls, for the desktop and for phones. */
@Component({
  selector: 'halvio-call-sounds-settings',
  imports: [ButtonComponent, ButtonNameDirective, FormsModule, NgTemplateOutlet, SelectComponent],
  templateUrl: './call-sounds-settings.component.html',
  styleUrl: './call-sounds-settings.component.scss',
})
export class CallSoundsSettingsComponent {
  readonly callSettings = model.required<CallUserSettings>();

  private readonly sounds = inject(SoundNotificationService);

  protected readonly icons = { Pause_Fill, Play_Fill };
  protected readonly ring = SoundType.CallRinging1;
  protected readonly rows = SOUND_ROWS;
  protected readonly columns: readonly { readonly id: SoundColumn; readonly name: string }[] = [
    { id: 'desktopSoundConfig', name: 'Desktop' },
    { id: 'mobileSoundConfig', name: 'Mobile' },
  ];
  protected readonly ringtones = [
    { value: 0, label: 'None' },
    { value: ZIB_RING, label: 'Zib Ring' },
  ];
  protected readonly playingSound = signal<SoundType | undefined>(undefined);

  constructor() {
    // Without this, a sample would play on after the tab has been left, with no button to end it.
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  protected isSilent(column: SoundColumn): boolean {
    return areAllDisabled(this.callSettings(), column);
  }

  protected setAllSoundsDisabled(column: SoundColumn, isDisabled: boolean): void {
    this.callSettings.update((settings) => withAllSoundsDisabled(settings, column, isDisabled));
  }

  protected changeRingtone(callRingtone: number, column: SoundColumn): void {
    this.callSettings.update((settings) => withSounds(settings, column, { callRingtone }));
  }

  protected toggleSoundFlag(column: SoundColumn, flag: SoundFlag): void {
    // The flag is read from the same `settings` that the change builds on, so two quick clicks
    // flip it twice and end where they began.
    this.callSettings.update((settings) => withSounds(settings, column, { [flag]: !settings[column][flag] }));
  }

  /** One at a time; a second click ends it. */
  protected playSound(sound: SoundType): void {
    // Has to be read before `stop`, which clears `playingSound`. Otherwise a second click on the
    // running sample would start it again instead of ending it.
    const wasPlaying = this.playingSound() === sound;
    this.stop();
    if (!wasPlaying) {
      this.playingSound.set(sound);
      this.sounds.play(sound, () => {
        // A sample may report its end after another has been started. If A was replaced by B, the
        // end of A must not clear B.
        if (this.playingSound() === sound) {
          this.playingSound.set(undefined);
        }
      });
    }
  }

  private stop(): void {
    const sound = this.playingSound();
    if (sound) {
      // Cleared before the service is told to stop, so that an end reported during that call finds
      // nothing left to clear.
      this.playingSound.set(undefined);
      this.sounds.stop(sound);
    }
  }
}
