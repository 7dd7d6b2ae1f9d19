import { signal } from '@angular/core';

import { PerfLogger } from '@client/core/logging/perf-logger';

import { MessageMonthGroup } from './message-rows';

/** More elements than these are never watched at one time. */
const MAX_OBSERVED = 400;
/** Rows are drawn this far before they come into view. */
const DRAW_AHEAD = '600px 0px';
/** How many rows one frame draws, besides those that are in view already. */
const DRAWN_A_FRAME = 3;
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

/** Looks for the month and the day first: measuring a row makes the browser lay out all that is around it. */
export function firstRowOnScreen(root: HTMLElement): HTMLElement | undefined {
  const { top } = root.getBoundingClientRect();
  const first = (within: HTMLElement | undefined, selector: string) =>
    [...(within?.querySelectorAll<HTMLElement>(selector) ?? [])].find(
      (element) => element.getBoundingClientRect().bottom > top,
    );
  return first(first(first(root, '.month'), 'halvio-message-day'), '[message-id]');
}

/** The elements of the rows from `from` up to `to`, looked up only in the days that hold them. */
export function rowElements(
  list: HTMLElement,
  months: readonly MessageMonthGroup[],
  from: number,
  to: number,
): HTMLElement[] {
  let start = 0;
  return months.flatMap(({ days }, month) =>
    days.flatMap(({ rows }, index) => {
      const [first, last] = [from - start, to - start];
      start += rows.length;
      const day = last > 0 && first < rows.length ? list.children[month]?.children[index] : undefined;
      return [...(day?.querySelectorAll<HTMLElement>('[message-id]') ?? [])].slice(Math.max(0, first), last);
    }),
  );
}

/** The rows of a list as its page has them. */
export interface WatchedRows {
  readonly indexes: ReadonlyMap<string, number>;
  /** The elements of these rows that exist already, in their order. */
  elementsBetween(from: number, to: number): readonly HTMLElement[];
}

/** A row's element has come near the view, or gone far from it. */
export interface RowMove {
  readonly element: HTMLElement;
  readonly isNear: boolean;
}

const moveOf = (element: Element, isNear: boolean): RowMove => ({ element: element as HTMLElement, isNear });

/** Twice how far a row was from the middle of the view. */
const distance = ({ boundingClientRect: row, rootBounds: view }: IntersectionObserverEntry) =>
  Math.abs(row.top + row.bottom - (view ? view.top + view.bottom : 0));

const NO_ROWS: WatchedRows = { indexes: new Map(), elementsBetween: () => [] };

/**
 * Knows which rows are on screen. Of a long list only a band around them is watched; it moves along as the
 * person scrolls.
 */
export class RowVisibility {
  private readonly onScreen = signal<ReadonlySet<string>>(new Set());
  readonly visible = this.onScreen.asReadonly();

  private rows = NO_ROWS;
  private observed: ReadonlySet<HTMLElement> = new Set();
  private root: HTMLElement | undefined;
  private visibility: IntersectionObserver | undefined;
  private nearness: IntersectionObserver | undefined;
  /** Rows that have come near the view, or gone far from it, since the last frames. */
  private readonly moved = new Map<Element, IntersectionObserverEntry>();
  private moveFrame: number | undefined;
  private readonly reports = new Map<string, boolean>();
  private frame: number | undefined;
  private bandTimer: ReturnType<typeof setTimeout> | undefined;
  private isBandDue = false;
  private readonly onScroll = () => this.requestBand();

  constructor(
    private readonly perf: Pick<PerfLogger, 'track'>,
    private readonly onMove: (moves: readonly RowMove[]) => void,
  ) {}

  watch(wrapper: HTMLElement, rows: WatchedRows): void {
    if (!this.root) {
      this.start(scrollRootOf(wrapper));
    }
    this.rows = rows;
    const isThere = (id: string) => rows.indexes.has(id);
    if (![...this.visible()].every(isThere)) {
      this.onScreen.update((visible) => new Set([...visible].filter(isThere)));
    }
    this.updateBand();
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
    this.moved.clear();
    cancelAnimationFrame(this.moveFrame ?? 0);
    this.moveFrame = undefined;
    clearTimeout(this.bandTimer);
    this.bandTimer = undefined;
    cancelAnimationFrame(this.frame ?? 0);
    this.frame = undefined;
    if (this.visible().size > 0) {
      this.onScreen.set(new Set());
    }
  }

  /** Watches other rows at once, then at most every 100 ms; the last request always counts. */
  requestBand(): void {
    if (this.bandTimer !== undefined) {
      this.isBandDue = true;
      return;
    }
    this.isBandDue = false;
    this.bandTimer = setTimeout(() => {
      this.bandTimer = undefined;
      if (this.isBandDue) {
        this.requestBand();
      }
    }, BAND_PAUSE_MS);
    this.updateBand();
  }

  private start(root: HTMLElement): void {
    this.root = root;
    this.visibility = new IntersectionObserver((entries) => this.report(entries), { root });
    this.nearness = new IntersectionObserver(
      (entries) => {
        // A page that doesn't show yet has no size. What is drawn stays, or it would be missing when the page shows.
        entries
          .filter(({ rootBounds }) => rootBounds?.height)
          .forEach((entry) => this.moved.set(entry.target, entry));
        this.moveFrame ??= requestAnimationFrame(() => this.moveRows());
      },
      { root, rootMargin: DRAW_AHEAD },
    );
    root.addEventListener('scroll', this.onScroll, { passive: true });
    window.addEventListener('resize', this.onScroll, { passive: true });
  }

  private updateBand(): void {
    this.perf.track('[MessageList] updateObservedBand', () => this.moveBand());
  }

  private moveBand(): void {
    const before = this.observed;
    const now = new Set(this.rows.elementsBetween(...this.band()));
    this.observed = now;
    const gone = [...before].filter((row) => !now.has(row));
    for (const row of gone) {
      this.visibility?.unobserve(row);
      this.nearness?.unobserve(row);
      this.moved.delete(row);
      this.note(messageIdOf(row), false);
    }
    if (gone.length > 0) {
      this.onMove(gone.map((element) => moveOf(element, false)));
    }
    for (const row of now) {
      if (!before.has(row)) {
        this.visibility?.observe(row);
        this.nearness?.observe(row);
      }
    }
  }

  /** Half of the spare elements go above the rows on screen, half below. */
  private band(): [from: number, to: number] {
    const count = this.rows.indexes.size;
    if (count <= MAX_OBSERVED) {
      return [0, count];
    }
    const [first, last] = this.rowsOnScreen() ?? [count, count];
    const spare = Math.max(0, MAX_OBSERVED - (last - first + 1)) >> 1;
    return [Math.max(0, first - spare), Math.min(count, last + 1 + spare)];
  }

  private rowsOnScreen(): [first: number, last: number] | undefined {
    const known = [...this.visible()].flatMap((id) => this.rows.indexes.get(id) ?? []);
    if (known.length > 0) {
      return [Math.min(...known), Math.max(...known)];
    }
    if (![...this.observed].some((row) => row.isConnected)) {
      // None of the watched rows is left: another chat has opened, usually at its newest rows. If it opens
      // elsewhere, a scroll event follows.
      return undefined;
    }
    // Somebody has scrolled beyond everything that was watched.
    const root = this.root;
    const row = root && this.perf.track('[MessageList] guessViewportIndex', () => firstRowOnScreen(root));
    const index = row && this.rows.indexes.get(messageIdOf(row));
    return index === undefined ? undefined : [index, index];
  }

  private report(entries: readonly IntersectionObserverEntry[]): void {
    entries.forEach(({ target, isIntersecting }) => this.note(messageIdOf(target), isIntersecting));
    this.onMove(
      entries.filter(({ isIntersecting }) => isIntersecting).map(({ target }) => moveOf(target, true)),
    );
  }

  /** Runs a frame after the reports, so that after a long way the rows on screen are drawn first. */
  private moveRows(): void {
    const reports = [...this.moved.values()];
    const waiting = reports
      .filter(({ isIntersecting }) => isIntersecting)
      .sort((a, b) => distance(a) - distance(b))
      .slice(DRAWN_A_FRAME);
    this.moved.clear();
    waiting.forEach((report) => this.moved.set(report.target, report));
    this.moveFrame = waiting.length > 0 ? requestAnimationFrame(() => this.moveRows()) : undefined;
    this.onMove(
      reports
        .filter((report) => !waiting.includes(report))
        .map(({ target, isIntersecting }) => moveOf(target, isIntersecting)),
    );
  }

  /** Reports are applied once a frame. Of a row that leaves and comes back within it, the last one counts. */
  private note(id: string, isVisible: boolean): void {
    this.reports.set(id, isVisible);
    this.frame ??= requestAnimationFrame(() => {
      this.frame = undefined;
      this.perf.track('[MessageList] IO flush', () => this.applyReports());
    });
  }

  private applyReports(): void {
    const before = this.visible();
    const now = new Set(before);
    for (const [id, isVisible] of this.reports) {
      if (isVisible) {
        now.add(id);
      } else {
        now.delete(id);
      }
    }
    this.reports.clear();
    if (now.size !== before.size || [...now].some((id) => !before.has(id))) {
      this.onScreen.set(now);
      this.requestBand();
    }
  }
}
