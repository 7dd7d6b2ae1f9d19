import { GlobalPositionStrategy, Overlay, OverlayRef } from '@angular/cdk/overlay';
import { ComponentPortal } from '@angular/cdk/portal';
import {
  ComponentRef,
  DOCUMENT,
  Type,
  effect,
  inject,
  inputBinding,
  outputBinding,
  signal,
  untracked,
} from '@angular/core';

import { LoggerService } from '@client/core/logging/logger.service';

import { raise } from '../dialog/raise';
import type { AlertBaseDirective } from './alert-base.directive';
import { CornerRoom, NOTHING } from './corner-room';
import { PendingAlertsComponent } from './pending-alerts.component';
import { EDGE, cardOffsets, coveredHeight } from './stack-layout';
import { Timers } from './timers';

const MOST_SHOWN = 2;
/** Below this width a second card would cover what is left of the page. */
const NARROW_PX = 600;
/** The room that two of the largest cards take, together with the line that counts the others. */
const TWO_CARDS = { width: EDGE + 380, height: coveredHeight([290, 290], true) };
const PAUSE_MS = 300;

export type Corner = 'bottom' | 'top';

/**
 * The ranks of alerts, which decide what shows while not all of them fit: a call that rings comes before a question,
 * and that before news.
 */
export const AlertRank = { News: 0, Question: 1, Ringing: 2 } as const;
export type AlertRank = (typeof AlertRank)[keyof typeof AlertRank];

/** An alert as its caller asked for it. */
export interface CornerAlert {
  readonly id: string;
  readonly component: Type<AlertBaseDirective>;
  readonly inputs?: Readonly<Record<string, unknown>>;
  /** How long the alert shows. The time begins when it appears, not while it waits. */
  readonly autoDismissMs?: number;
  readonly rank: AlertRank;
}

interface ShownAlert {
  readonly alert: CornerAlert;
  readonly pane: OverlayRef;
  readonly card: ComponentRef<AlertBaseDirective>;
}

/**
 * The alerts of one corner: at most two on the screen, in a narrow window one. The others wait in the order of their
 * rank, and then of their coming.
 */
export class AlertStack {
  private readonly overlays = inject(Overlay);
  private readonly logger = inject(LoggerService);
  private readonly page = inject(DOCUMENT).body;
  private readonly timers = new Timers();

  private readonly waiting = signal<readonly CornerAlert[]>([]);
  readonly queue = this.waiting.asReadonly();

  /** The alerts on the screen by their ids, the oldest first. */
  private readonly shown = new Map<string, ShownAlert>();
  /** Alerts that have left the queue but aren't on the screen yet. */
  private readonly coming = new Set<CornerAlert>();
  private indicator: OverlayRef | undefined;

  /** The stack is arranged again when a card grows, for instance because its content has loaded. */
  private readonly resizes =
    typeof ResizeObserver === 'undefined' ? undefined : new ResizeObserver(() => this.arrange());

  private readonly room = inject(CornerRoom);

  constructor(private readonly edge: Corner) {
    effect(() => {
      this.arrange();
      const mostShown = this.mostShown();
      untracked(() => this.showUpTo(mostShown));
    });
  }

  /** An alert that only fades makes way for a new one. */
  has(id: string): boolean {
    const card = this.shown.get(id)?.card.instance;
    return (card && !card.isLeaving) || [...this.waiting(), ...this.coming].some((alert) => alert.id === id);
  }

  /** Returns the card's component if there was room for it. */
  show(alert: CornerAlert): ComponentRef<AlertBaseDirective> | undefined {
    this.shown.get(alert.id)?.pane.dispose();
    if (this.shown.size < this.mostShown()) {
      return this.display(alert);
    }
    const displaced = this.leastBelow(alert);
    if (displaced) {
      this.shown.delete(displaced.alert.id);
      displaced.pane.dispose();
      this.wait(displaced.alert);
      return this.display(alert);
    }
    this.logger.debug(
      `AlertNotificationsService - Cannot attach overlay for position ${this.edge}, adding to pending overlays.`,
    );
    this.wait(alert);
    return undefined;
  }

  close(id: string): void {
    this.shown.get(id)?.pane.dispose();
    this.coming.forEach((alert) => alert.id === id && this.coming.delete(alert));
    if (this.waiting().some((alert) => alert.id === id)) {
      this.waiting.update((queue) => queue.filter((alert) => alert.id !== id));
      this.arrange();
    }
  }

  /** Puts the alerts above everything that has opened since they came. */
  raise(): void {
    const panes = [...this.shown.values()].map(({ pane }) => pane);
    for (const { hostElement } of [...panes, ...(this.indicator ? [this.indicator] : [])]) {
      if (hostElement.popover) {
        raise(hostElement);
      } else {
        hostElement.parentElement?.append(hostElement);
      }
    }
  }

  private mostShown(): number {
    const { coversCall } = this.room.clearanceOf(TWO_CARDS.width, TWO_CARDS.height);
    return window.innerWidth < NARROW_PX || coversCall ? 1 : MOST_SHOWN;
  }

  /** The alert that makes room for a more important one. One that the person is using by key stays. */
  private leastBelow({ rank }: CornerAlert): ShownAlert | undefined {
    return [...this.shown.values()]
      .filter(({ alert, pane }) => alert.rank < rank && !pane.overlayElement.matches(':focus-within'))
      .sort((a, b) => a.alert.rank - b.alert.rank)[0];
  }

  private wait(alert: CornerAlert): void {
    this.waiting.update((queue) => [...queue, alert].sort((a, b) => b.rank - a.rank));
    if (this.waiting().length === 1) {
      this.arrange();
      this.timers.after(PAUSE_MS, () => this.showIndicator());
    }
  }

  private display(alert: CornerAlert) {
    const { id, component, inputs = {}, autoDismissMs } = alert;
    const pane = this.createPane(['vyn-alert-notification', 'active-alert']);
    const card = pane.attach(
      new ComponentPortal(component, null, null, null, [
        ...Object.entries(inputs).map(([name, value]) => inputBinding(name, () => value)),
        outputBinding('dismiss', () => pane.dispose()),
      ]),
    );
    this.shown.set(id, { alert, pane, card });
    // Read now, because a closed pane has no element any more.
    const { overlayElement } = pane;
    pane.detachments().subscribe(() => {
      this.resizes?.unobserve(overlayElement);
      if (this.shown.get(id)?.pane === pane) {
        this.gone(id);
      }
    });
    this.arrange();
    this.resizes?.observe(overlayElement);
    if (autoDismissMs) {
      this.timers.after(autoDismissMs, () => pane.dispose());
    }
    return card;
  }

  private gone(id: string): void {
    this.shown.delete(id);
    this.showNext();
    this.arrange();
  }

  /** Follows a call that has moved or ended: it leaves room for another card, or takes that of the newest. */
  private showUpTo(count: number): void {
    const newest = [...this.shown.values()].at(-1);
    if (newest && this.shown.size > count) {
      this.show(newest.alert);
    } else {
      this.showNext();
    }
  }

  private showNext(): void {
    const [next, ...others] = this.waiting();
    if (next && this.shown.size + this.coming.size < this.mostShown()) {
      this.waiting.set(others);
      this.coming.add(next);
      this.timers.after(PAUSE_MS, () => {
        // The alert may have been closed during the pause.
        if (this.coming.delete(next)) {
          this.show(next);
        }
      });
    }
  }

  private showIndicator(): void {
    if (this.indicator || !this.waiting().length) {
      return;
    }
    const pane = this.createPane('vyn-alert-notification');
    this.indicator = pane;
    this.arrange();
    pane.attach(
      new ComponentPortal(PendingAlertsComponent, null, null, null, [
        inputBinding('alertCount', () => this.waiting().length),
        outputBinding('dismiss', () => pane.dispose()),
      ]),
    );
    pane.detachments().subscribe(() => (this.indicator = undefined));
  }

  private createPane(panelClass: string | string[]): OverlayRef {
    return this.overlays.create({ panelClass, positionStrategy: this.overlays.position().global() });
  }

  private arrange(): void {
    const panes = [...this.shown.values()].map(({ pane }) => pane);
    const heights = panes.map(({ overlayElement }) => overlayElement.offsetHeight);
    const hasWaiting = this.waiting().length > 0;
    const width = EDGE + Math.max(0, ...panes.map(({ overlayElement }) => overlayElement.offsetWidth));
    const { bottom: base, right } =
      this.edge === 'bottom' ? this.room.clearanceOf(width, coveredHeight(heights, hasWaiting)) : NOTHING;
    const beside = EDGE + right;
    const place = (pane: OverlayRef | undefined, offset: number) => {
      const position = pane?.getConfig().positionStrategy as GlobalPositionStrategy | undefined;
      position?.right(`${beside}px`)[this.edge](`${offset}px`);
      pane?.updatePosition();
    };
    cardOffsets(heights, hasWaiting, base).forEach((offset, index) => place(panes[index], offset));
    place(this.indicator, base + EDGE);
    // Pages leave so much room at their end that their last buttons can be scrolled out from under the cards.
    this.page.style.setProperty(`--covered-${this.edge}`, `${coveredHeight(heights, hasWaiting, base)}px`);
    if (this.edge === 'bottom') {
      this.page.style.setProperty('--card-room', `calc(100vw - ${EDGE + beside}px)`);
    }
  }
}
