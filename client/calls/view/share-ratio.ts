import { DestroyRef, Signal, inject, linkedSignal } from '@angular/core';

import { VideoDimensions } from '../tiles/call-participant-screen-share.component';

const SETTLE_MS = 300;
const TOLERANCE = 0.005;

/**
 * Width divided by height of the shared screen that fills the main pane; undefined until its first picture. Create it
 * in a field: it uses `inject`.
 */
export class ShareRatio {
  private readonly known = linkedSignal<string | undefined, number | undefined>({
    source: () => this.sharerId(),
    computation: () => undefined,
  });
  readonly value = this.known.asReadonly();

  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly sharerId: Signal<string | undefined>) {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  /** The first size counts at once, later ones when the shared window has stopped changing. */
  update({ width, height }: VideoDimensions): void {
    if (width <= 0 || height <= 0) {
      return;
    }
    const ratio = width / height;
    const sharerId = this.sharerId();
    clearTimeout(this.timer);
    if (this.known() === undefined) {
      this.known.set(ratio);
      return;
    }
    this.timer = setTimeout(() => {
      if (sharerId === this.sharerId() && Math.abs(ratio - (this.known() ?? 0)) >= TOLERANCE) {
        this.known.set(ratio);
      }
    }, SETTLE_MS);
  }
}
