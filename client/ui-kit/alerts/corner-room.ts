import { Service, computed, signal } from '@angular/core';

/** What the cards of the lower corner keep clear of, in pixels from the window's edges. */
export interface Clearance {
  readonly bottom: number;
  readonly right: number;
}

export const NOTHING: Clearance = { bottom: 0, right: 0 };

/** Knows what stands at the window's lower edge and has to stay in reach while cards lie above the page. */
@Service()
export class CornerRoom {
  private readonly bars = signal<ReadonlyMap<Element, number>>(new Map());
  private readonly strip = signal(0);

  /** The strip of buttons beside the bars counts only while there are any. */
  readonly clearance = computed(
    (): Clearance => {
      const bottom = Math.max(0, ...this.bars().values());
      return bottom ? { bottom, right: this.strip() } : NOTHING;
    },
    { equal: (a, b) => a.bottom === b.bottom && a.right === b.right },
  );

  /** Tells how far a bar reaches up from the window's lower edge; 0 if it isn't there. */
  setBar(bar: Element, height: number): void {
    if ((this.bars().get(bar) ?? 0) !== height) {
      this.bars.update((bars) => new Map(bars).set(bar, height));
    }
  }

  removeBar(bar: Element): void {
    this.bars.update((bars) => new Map([...bars].filter(([one]) => one !== bar)));
  }

  /** Tells how wide the strip at the window's right edge is. */
  setStrip(width: number): void {
    this.strip.set(width);
  }
}
