/*
 * Turns a stream of measured levels into three bars that don't flicker, or into a crossed-out
 * microphone when there is no audio. The inputs never reach the bars directly: an effect copies
 * them into one signal, at once for sound and late for silence.
 */
import { Component, effect, input, signal } from '@angular/core';

import { IconComponent } from '@client/ui-kit/icons/icon.component';
import { MicrophoneDisabled_Fill } from '@client/ui-kit/icons';

/** Somebody is silent only after this time, since pauses between two words are shorter. */
const SILENCE_MS = 500;

/** Shows whether somebody's microphone is on and how loudly they speak. */
@Component({
  selector: 'halvio-call-speaking-level',
  imports: [IconComponent],
  template: `
    @if (hasAudio()) {
      <span class="bars" [class.speaking]="shown().speaking" [style.--level]="shown().level">
        <span></span><span></span><span></span>
      </span>
    } @else {
      <vyn-icon [icon]="icon" /><span class="visually-hidden">Microphone off</span>
    }
  `,
  styleUrl: './speaking-level.component.scss',
})
export class SpeakingLevelComponent {
  readonly hasAudio = input.required<boolean>();
  /** From 0 to 1. */
  readonly level = input.required<number>();
  readonly isSpeaking = input.required<boolean>();

  protected readonly icon = MicrophoneDisabled_Fill;
  protected readonly shown = signal({ level: 0, speaking: false });

  constructor() {
    // Any change of level or speaking runs this again, and the cleanup first cancels a pending
    // silence. With levels 0.4, 0, 0.3 inside 500 ms the bars go from 0.4 to 0.3 and never drop.
    effect((onCleanup) => {
      const level = Math.min(1, Math.max(0, this.level()));
      const speaking = this.isSpeaking();
      if (level) {
        this.shown.set({ level, speaking });
        return;
      }
      const timer = setTimeout(() => this.shown.set({ level: 0, speaking: false }), SILENCE_MS);
      onCleanup(() => clearTimeout(timer));
    });
  }
}
