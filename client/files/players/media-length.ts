import { Signal, computed, signal } from '@angular/core';

import { secToTimespan } from './sec-to-timespan';

/**
 * The duration of an audio or video file: the one that the service gives, else the one that the media element
 * reports.
 */
export class MediaLength {
  private readonly measured = signal(0);

  readonly seconds = computed(() => this.told() || this.measured());

  constructor(private readonly told: Signal<number>) {}

  /**
   * Call it on `durationchange`. Some recordings have no index and report an infinite duration, which is
   * ignored.
   */
  measure({ duration }: HTMLMediaElement): void {
    this.measured.set(Number.isFinite(duration) ? duration : 0);
  }

  /** Returns a text such as "00:12 / 01:15". */
  progress(currentTime: number): string {
    const maxValue = this.seconds();
    return [currentTime, maxValue].map((value) => secToTimespan({ value, maxValue })).join(' / ');
  }
}
