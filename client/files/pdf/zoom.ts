import { signal } from '@angular/core';

const STEP = 0.25;
const SMALLEST = 0.5;
const LARGEST = 3;
const WHEEL_PAUSE_MS = 50;

/** The zoom level of an image or a document, changed by buttons and by the mouse wheel. */
export class Zoom {
  readonly scale = signal(1);
  private readonly lastTurns = { in: 0, out: 0 };

  in(): void {
    this.set(this.scale() + STEP);
  }

  out(): void {
    this.set(this.scale() - STEP);
  }

  set(scale: number): void {
    this.scale.set(Math.min(LARGEST, Math.max(SMALLEST, scale)));
  }

  reset(): void {
    this.set(1);
  }

  /** Zooms when Ctrl or Cmd is held. Trackpads send many events in a row, so only one in 50 ms counts. */
  onWheel(event: WheelEvent): void {
    if (!event.ctrlKey && !event.metaKey) {
      return;
    }
    event.preventDefault();
    event.stopPropagation();
    const direction = event.deltaY < 0 ? 'in' : 'out';
    if (event.timeStamp - this.lastTurns[direction] >= WHEEL_PAUSE_MS) {
      this.lastTurns[direction] = event.timeStamp;
      this[direction]();
    }
  }
}
