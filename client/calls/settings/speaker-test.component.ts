/*
 * Plays a ring on a chosen output device, with one button that starts and stops it. The button's
 * state follows the events of the audio element rather than the click, so it also returns to its
 * first label when the sound ends or fails. A start sets the device first, then rewinds, then
 * plays.
 */
import { Component, ElementRef, inject, input, signal, viewChild } from '@angular/core';

import { LocationConfigService } from '@client/core/location/location-config.service';
import { LoggerService } from '@client/core/logging/logger.service';
import { SOUND_FILES } from '@client/core/sounds/sound-type';
import { ButtonComponent } from '@client/ui-kit/button/button.component';

/** Rings once on the chosen speaker. */
@Component({
  selector: 'halvio-speaker-test',
  imports: [ButtonComponent],
  template: `
    <button
      type="button"
      class="vyn-button vyn-secondary"
      [attr.aria-label]="isPlaying() ? 'Stop speaker test' : 'Test speaker'"
      (click)="toggleSpeakerTest()"
    >
      {{ isPlaying() ? 'Stop' : 'Test' }}
    </button>
    <audio
      #audio
      [src]="sound"
      preload="none"
      (playing)="isPlaying.set(true)"
      (pause)="isPlaying.set(false)"
      (ended)="isPlaying.set(false)"
      (error)="isPlaying.set(false)"
    ></audio>
  `,
})
export class SpeakerTestComponent {
  readonly deviceId = input.required<string>();

  private readonly logger = inject(LoggerService);
  private readonly audio = viewChild.required<ElementRef<HTMLAudioElement>>('audio');
  protected readonly isPlaying = signal(false);
  protected readonly sound = `${inject(LocationConfigService).assetsLocation}/${SOUND_FILES.CallRinging1}`;

  protected async toggleSpeakerTest(): Promise<void> {
    const audio = this.audio().nativeElement;
    if (this.isPlaying()) {
      audio.pause();
      return;
    }
    try {
      const speaker = this.deviceId() === 'default' ? '' : this.deviceId();
      // Skips the change if the element already uses that device. A browser without `sinkId` can
      // thus still ring on the default one, while another choice throws there and ends in the
      // catch block.
      if (speaker !== (audio.sinkId ?? '')) {
        await audio.setSinkId(speaker);
      }
      // A test stopped halfway would otherwise go on from where it was paused.
      audio.currentTime = 0;
      await audio.play();
    } catch (error) {
      this.logger.warn('[SpeakerTest] Error setting audio output device:', error);
      this.isPlaying.set(false);
    }
  }
}
