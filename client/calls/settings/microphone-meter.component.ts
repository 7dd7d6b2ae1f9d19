/*
 * Measures the loudness of a stream's first audio track once per animation frame and shows it as
 * the width of a bar. `levelPercent` turns the reading into a percentage, which the bar and the
 * meter's accessible value share through the `percent` signal. The loop belongs to the current
 * stream and ends when that changes or the component goes.
 */
import { Component, effect, input, signal } from '@angular/core';

import { VoiceLevels } from '../webrtc/watch/voice-levels';

const QUIETEST_DB = -60;

/** Loudness from 0 to 100 in even steps of decibels, as ears hear it: silence is 0, and full scale 100. */
export function levelPercent(loudness: number): number {
  // A loudness of 1 is 0 dB and gives 100, 0.1 is -20 dB and gives 67, and 0.001 is -60 dB and
  // gives 0. Zero has no finite logarithm, so it counts as 1e-8, or -160 dB, which the limits
  // below raise to 0.
  const decibels = 20 * Math.log10(loudness || 1e-8);
  return Math.round(Math.min(1, Math.max(0, 1 - decibels / QUIETEST_DB)) * 100);
}

/** Shows how loud the microphone hears the person. */
@Component({
  selector: 'halvio-microphone-meter',
  template: `<div [style.width.%]="percent()"></div>`,
  styles: `
    // Pins of 2 px, 6 px apart. Every fifth one is larger.
    :host,
    div {
      display: block;
      height: 20px;
      background: var(--color-border-secondary);
      mask:
        repeating-linear-gradient(90deg, #000 0 2px, transparent 2px 6px) bottom / 100% 12px no-repeat,
        repeating-linear-gradient(90deg, #000 0 2px, transparent 2px 30px) bottom / 100% 18px no-repeat;
    }

    div {
      background: var(--color-icon-accent-success);
      mask: none;
      transition: width 0.1s linear;
    }
  `,
  host: {
    role: 'meter',
    'aria-label': 'Microphone level',
    'aria-valuemin': '0',
    'aria-valuemax': '100',
    '[attr.aria-valuenow]': 'percent()',
  },
})
export class MicrophoneMeterComponent {
  readonly stream = input<MediaStream>();
  protected readonly percent = signal(0);

  constructor() {
    effect((onCleanup) => {
      const [track] = this.stream()?.getAudioTracks() ?? [];
      // Without a track no loop starts, so the bar would otherwise keep the last level of the
      // previous stream.
      this.percent.set(0);
      if (track) {
        const levels = new VoiceLevels();
        let frame = 0;
        const measure = () => {
          this.percent.set(levelPercent(levels.read('microphone', track)));
          frame = requestAnimationFrame(measure);
        };
        measure();
        // `frame` holds the newest request, as `measure` replaces it each time, so cancelling that
        // one ends the loop before the levels are closed.
        onCleanup(() => {
          cancelAnimationFrame(frame);
          levels.close();
        });
      }
    });
  }
}
