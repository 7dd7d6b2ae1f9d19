import { Service, signal } from '@angular/core';

import { Box } from '../geometry';
import { EDGE } from './stack-layout';

/** Where cards stand: how far from the window's edges, in pixels. */
export interface Clearance {
  readonly bottom: number;
  readonly right: number;
  /** Whether they cover the buttons of a call all the same. */
  readonly coversCall: boolean;
}

export const NOTHING: Clearance = { bottom: 0, right: 0, coversCall: false };

/** Knows what has to stay in reach while cards lie above the page. */
@Service()
export class CornerRoom {
  /** Bars of buttons, by how far each side is from the window's lower right corner. */
  private readonly bars = signal<ReadonlyMap<Element, Box>>(new Map());
  private readonly strip = signal(0);

  /** Where cards stand that together need this much room. */
  clearanceOf(width: number, height: number): Clearance {
    const bars = [...this.bars().values()];
    const bottom = Math.max(0, ...bars.filter((bar) => bar.bottom < EDGE).map(({ top }) => top));
    // The strip of buttons beside the bars counts only while there are any.
    const right = bottom ? this.strip() : 0;
    const coversCall = (base: number) =>
      bars.some(
        (bar) =>
          bar.bottom >= EDGE &&
          bar.top > base + EDGE &&
          bar.bottom < base + height &&
          bar.right < right + width,
      );
    if (!coversCall(bottom)) {
      return { bottom, right, coversCall: false };
    }
    // A running call matters more than the composer.
    return coversCall(0) ? { bottom, right, coversCall: true } : { bottom: 0, right, coversCall: false };
  }

  /** Tells how far the sides of a bar are from the window's lower right corner. */
  setBar(bar: Element, place: Box): void {
    this.bars.update((bars) => new Map(bars).set(bar, place));
  }

  removeBar(bar: Element): void {
    this.bars.update((bars) => new Map([...bars].filter(([one]) => one !== bar)));
  }

  /** Tells how wide the strip at the window's right edge is. */
  setStrip(width: number): void {
    this.strip.set(width);
  }
}
