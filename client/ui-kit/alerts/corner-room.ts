import { Service, computed, signal } from '@angular/core';

import { Box } from '../geometry';
import { EDGE } from './stack-layout';

/** How far cards keep from the window's edges, in pixels. */
export interface Clearance {
  readonly bottom: number;
  readonly right: number;
}

export const NOTHING: Clearance = { bottom: 0, right: 0 };

/** Knows what has to stay in reach while cards lie above the page. */
@Service()
export class CornerRoom {
  /** Bars of buttons, by how far each side is from the window's lower right corner. */
  private readonly bars = signal<ReadonlyMap<Element, Box>>(new Map());
  private readonly strip = signal(0);

  /** The bars that stand higher belong to a running call, which matters more than the composer. */
  private readonly floating = computed(() =>
    [...this.bars().values()].filter(({ top, bottom }) => bottom >= EDGE && top > bottom),
  );
  /** Whether there is a call that two cards would cover. */
  readonly isTight = computed(() => this.floating().length > 0);

  /** Where cards stand that together need this much room. */
  clearanceOf(width: number, height: number): Clearance {
    const atEdge = [...this.bars().values()].filter((bar) => bar.bottom < EDGE);
    const bottom = Math.max(0, ...atEdge.map(({ top }) => top));
    // The strip of buttons beside the bars counts only while there are any.
    const right = bottom ? this.strip() : 0;
    const isCovered = (bar: Box) => bar.bottom < bottom + height && bar.right < right + width;
    return { bottom: this.floating().some(isCovered) ? 0 : bottom, right };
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
