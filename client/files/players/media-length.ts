import { Signal, computed, signal } from '@angular/core';

import { secToTimespan } from './sec-to-timespan';

/** How long a sound or film is: as the service says, else as the browser finds out when the file is there. */
export class MediaLength {
  private readonly measured = signal(0);

  readonly seconds = computed(() => this.told() || this.measured());

  constructor(private readonly told: Signal<number>) {}

  /** For the element's `durationchange`. Recordings without an index have no end that could be told. */
  measure({ duration }: HTMLMediaElement): void {
    this.measured.set(Number.isFinite(duration) ? duration : 0);
  }

  /** "00:12 / 01:15" */
  progress(currentTime: number): string {
    const maxValue = this.seconds();
    return [currentTime, maxValue].map((value) => secToTimespan({ value, maxValue })).join(' / ');
  }
}
