import { signal } from '@angular/core';

/** More elements than these are never watched at one time. */
const MAX_OBSERVED = 400;
/** Rows are drawn this far before they come into view. */
const DRAW_AHEAD = '600px 0px';
const BAND_PAUSE_MS = 100;

/** The nearest element whose scrolling moves the rows. */
export function scrollRootOf(element: HTMLElement): HTMLElement {
  for (let parent: HTMLElement | null = element; parent; parent = parent.parentElement) {
    if (/auto|scroll|overlay/.test(getComputedStyle(parent).overflowY)) {
      return parent;
    }
  }
  return element;
}

export const messageIdOf = (element: Element) => element.getAttribute('message-id') ?? '';

/**
 * Knows which rows are on screen. Of a long list only a band around them is watched; it moves along as the
 * person scrolls.
 */
export class RowVisibility {
  private readonly onScreen = signal<ReadonlySet<string>>(new Set());
  readonly visible = this.onScreen.asReadonly();

  private sentinels: readonly HTMLElement[] = [];
  private observed = new Set<HTMLElement>();
  private root: HTMLElement | undefined;
  private visibility: IntersectionObserver | undefined;
  private nearness: IntersectionObserver | undefined;
  private readonly reports = new Map<string, boolean>();
  private frame: number | undefined;
  private bandTimer: ReturnType<typeof setTimeout> | undefined;
  private readonly onScroll = () => this.requestBand();

  /** `onNear` gets the ids of rows that are about to be seen. */
  constructor(private readonly onNear: (ids: readonly string[]) => void) {}

  /** One element for each row, in their order. */
  watch(wrapper: HTMLElement, sentinels: readonly HTMLElement[]): void {
    this.start(scrollRootOf(wrapper));
    this.sentinels = sentinels;
    const present = new Set(sentinels);
    for (const element of this.observed) {
      if (!present.has(element)) {
        this.unobserve(element);
      }
    }
    const ids = new Set(sentinels.map(messageIdOf));
    if ([...this.visible()].some((id) => !ids.has(id))) {
      this.onScreen.update((visible) => new Set([...visible].filter((id) => ids.has(id))));
    }
    this.moveBand();
  }

  /** Forgets what is on screen, until the next `watch`. */
  stop(): void {
    this.root?.removeEventListener('scroll', this.onScroll);
    window.removeEventListener('resize', this.onScroll);
    this.visibility?.disconnect();
    this.nearness?.disconnect();
    this.root = undefined;
    this.observed = new Set();
    this.reports.clear();
    clearTimeout(this.bandTimer);
    this.bandTimer = undefined;
    cancelAnimationFrame(this.frame ?? 0);
    this.frame = undefined;
    if (this.visible().size > 0) {
      this.onScreen.set(new Set());
    }
  }

  /** At most every 100 ms, the last request always counts. */
  requestBand(): void {
    this.bandTimer ??= setTimeout(() => {
      this.bandTimer = undefined;
      this.moveBand();
    }, BAND_PAUSE_MS);
  }

  private start(root: HTMLElement): void {
    if (this.root === root) {
      return;
    }
    this.stop();
    this.root = root;
    this.visibility = new IntersectionObserver((entries) => this.report(entries), { root });
    this.nearness = new IntersectionObserver(
      (entries) => {
        const near = entries
          .filter(({ isIntersecting }) => isIntersecting)
          .map(({ target }) => messageIdOf(target));
        if (near.length > 0) {
          this.onNear(near);
        }
      },
      { root, rootMargin: DRAW_AHEAD },
    );
    root.addEventListener('scroll', this.onScroll, { passive: true });
    window.addEventListener('resize', this.onScroll, { passive: true });
  }

  private moveBand(): void {
    const [from, to] = this.band();
    const wanted = new Set(this.sentinels.slice(from, to));
    for (const element of this.observed) {
      if (!wanted.has(element)) {
        this.unobserve(element);
        this.note(messageIdOf(element), false);
      }
    }
    for (const element of wanted) {
      if (!this.observed.has(element)) {
        this.observed.add(element);
        this.visibility?.observe(element);
        this.nearness?.observe(element);
      }
    }
  }

  /** Half of the spare elements go above the rows on screen, half below. */
  private band(): [from: number, to: number] {
    const count = this.sentinels.length;
    if (count <= MAX_OBSERVED || !this.root) {
      return [0, count];
    }
    const { top, bottom } = this.root.getBoundingClientRect();
    const first = this.firstBelow(top);
    const last = Math.max(first, this.firstBelow(bottom));
    const spare = Math.max(0, MAX_OBSERVED - (last - first + 1));
    return [Math.max(0, first - Math.floor(spare / 2)), Math.min(count, last + 1 + Math.floor(spare / 2))];
  }

  /** The first row that ends below a height; rows lie in order, so a few looks are enough. */
  private firstBelow(height: number): number {
    let [low, high] = [0, this.sentinels.length - 1];
    while (low < high) {
      const middle = (low + high) >> 1;
      if ((this.sentinels[middle] as HTMLElement).getBoundingClientRect().bottom > height) {
        high = middle;
      } else {
        low = middle + 1;
      }
    }
    return low;
  }

  private unobserve(element: HTMLElement): void {
    this.observed.delete(element);
    this.visibility?.unobserve(element);
    this.nearness?.unobserve(element);
  }

  private report(entries: readonly IntersectionObserverEntry[]): void {
    entries.forEach(({ target, isIntersecting }) => this.note(messageIdOf(target), isIntersecting));
  }

  /** Applied once a frame. A row that leaves and comes back within it is visible: the last report counts. */
  private note(id: string, isVisible: boolean): void {
    this.reports.set(id, isVisible);
    this.frame ??= requestAnimationFrame(() => {
      this.frame = undefined;
      const visible = new Set(this.visible());
      for (const [reported, isOnScreen] of this.reports) {
        if (isOnScreen) {
          visible.add(reported);
        } else {
          visible.delete(reported);
        }
      }
      this.reports.clear();
      this.onScreen.set(visible);
    });
  }
}
