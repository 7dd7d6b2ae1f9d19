import { GlobalPositionStrategy, Overlay, OverlayRef } from '@angular/cdk/overlay';
import { ComponentPortal } from '@angular/cdk/portal';
import { ComponentRef, DOCUMENT, Type, inject, inputBinding, outputBinding, signal } from '@angular/core';

import { LoggerService } from '@client/core/logging/logger.service';

import type { AlertBaseDirective } from './alert-base.directive';
import { PendingAlertsComponent } from './pending-alerts.component';
import { INDICATOR_OFFSET, SIDE_OFFSET, cardOffsets, coveredHeight } from './stack-layout';
import { Timers } from './timers';

const MOST_SHOWN = 2;
const PAUSE_MS = 300;

export type Corner = 'bottom' | 'top';

/** An alert as its caller asked for it. */
export interface CornerAlert {
  readonly id: string;
  readonly component: Type<AlertBaseDirective>;
  readonly inputs?: Readonly<Record<string, unknown>>;
  /** The time is counted from the moment in which the alert shows. */
  readonly autoDismissMs?: number;
}

/** The alerts of one corner: at most two on the screen, the others wait in the order in which they came. */
export class AlertStack {
  private readonly overlays = inject(Overlay);
  private readonly logger = inject(LoggerService);
  private readonly page = inject(DOCUMENT).body;
  private readonly timers = new Timers();

  private readonly waiting = signal<readonly CornerAlert[]>([]);
  readonly queue = this.waiting.asReadonly();

  /** The oldest first. */
  private readonly shown = new Map<string, OverlayRef>();
  /** Alerts that have left the queue but aren't on the screen yet. */
  private readonly coming = new Set<CornerAlert>();
  private indicator: OverlayRef | undefined;

  /** The stack is arranged again when a card grows, for instance because its content has loaded. */
  private readonly resizes =
    typeof ResizeObserver === 'undefined' ? undefined : new ResizeObserver(() => this.arrange());

  constructor(private readonly edge: Corner) {}

  has(id: string): boolean {
    return this.shown.has(id) || [...this.waiting(), ...this.coming].some((alert) => alert.id === id);
  }

  /** Returns the card's component if there was room for it. */
  show(alert: CornerAlert): ComponentRef<AlertBaseDirective> | undefined {
    if (this.shown.size < MOST_SHOWN) {
      return this.display(alert);
    }
    this.logger.debug(
      `AlertNotificationsService - Cannot attach overlay for position ${this.edge}, adding to pending overlays.`,
    );
    this.waiting.update((queue) => [...queue, alert]);
    if (this.waiting().length === 1) {
      this.arrange();
      this.timers.after(PAUSE_MS, () => this.showIndicator());
    }
    return undefined;
  }

  close(id: string): void {
    this.shown.get(id)?.dispose();
    this.coming.forEach((alert) => alert.id === id && this.coming.delete(alert));
    if (this.waiting().some((alert) => alert.id === id)) {
      this.waiting.update((queue) => queue.filter((alert) => alert.id !== id));
      this.arrange();
    }
  }

  /** Puts the alerts above everything that has opened since they came. */
  raise(): void {
    for (const { hostElement } of [...this.shown.values(), ...(this.indicator ? [this.indicator] : [])]) {
      if (hostElement.popover) {
        // The browser shows what was opened last on top.
        hostElement.hidePopover();
        hostElement.showPopover();
      } else {
        hostElement.parentElement?.append(hostElement);
      }
    }
  }

  private display({ id, component, inputs = {}, autoDismissMs }: CornerAlert) {
    const pane = this.createPane(['vyn-alert-notification', 'active-alert']);
    this.shown.set(id, pane);
    const card = pane.attach(
      new ComponentPortal(component, null, null, null, [
        ...Object.entries(inputs).map(([name, value]) => inputBinding(name, () => value)),
        outputBinding('dismiss', () => pane.dispose()),
      ]),
    );
    // Kept for later, because a closed pane has no element any more.
    const { overlayElement } = pane;
    pane.detachments().subscribe(() => {
      this.resizes?.unobserve(overlayElement);
      this.gone(id);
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
    const [next, ...others] = this.waiting();
    if (next) {
      this.waiting.set(others);
      this.coming.add(next);
      this.timers.after(PAUSE_MS, () => {
        // The alert may have been closed during the pause.
        if (this.coming.delete(next)) {
          this.show(next);
        }
      });
    }
    this.arrange();
  }

  private showIndicator(): void {
    if (this.indicator || !this.waiting().length) {
      return;
    }
    const pane = this.createPane('vyn-alert-notification');
    this.indicator = pane;
    this.place(pane, INDICATOR_OFFSET);
    pane.attach(
      new ComponentPortal(PendingAlertsComponent, null, null, null, [
        inputBinding('alertCount', () => this.waiting().length),
        outputBinding('dismiss', () => pane.dispose()),
      ]),
    );
    pane.detachments().subscribe(() => (this.indicator = undefined));
  }

  private createPane(panelClass: string | string[]): OverlayRef {
    const positionStrategy = this.overlays.position().global().right(`${SIDE_OFFSET}px`);
    return this.overlays.create({ panelClass, positionStrategy });
  }

  private arrange(): void {
    const panes = [...this.shown.values()];
    const heights = panes.map(({ overlayElement }) => overlayElement.offsetHeight);
    const hasWaiting = this.waiting().length > 0;
    cardOffsets(heights, hasWaiting).forEach((offset, index) => {
      const pane = panes[index];
      if (pane) {
        this.place(pane, offset);
      }
    });
    // Pages leave so much room at their end that their last buttons can be scrolled out from under the cards.
    this.page.style.setProperty(`--covered-${this.edge}`, `${coveredHeight(heights, hasWaiting)}px`);
  }

  private place(pane: OverlayRef, offset: number): void {
    (pane.getConfig().positionStrategy as GlobalPositionStrategy)[this.edge](`${offset}px`);
    pane.updatePosition();
  }
}
