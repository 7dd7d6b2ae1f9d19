import { FocusTrapFactory } from '@angular/cdk/a11y';
import {
  ConnectedPosition,
  OverlayRef,
  createFlexibleConnectedPositionStrategy,
  createOverlayRef,
  createRepositionScrollStrategy,
} from '@angular/cdk/overlay';
import { Portal } from '@angular/cdk/portal';
import { ApplicationRef, DestroyRef, Injector } from '@angular/core';

import { MenuService } from '@client/ui-kit/menu/menu.service';

/** The pointer has to rest, and may cross the gap between trigger and card. */
const DELAY_MS = 300;
const GAP = 6;

const BELOW: ConnectedPosition = {
  originX: 'start',
  originY: 'bottom',
  overlayX: 'start',
  overlayY: 'top',
  offsetY: GAP,
};
const ABOVE: ConnectedPosition = {
  originX: 'start',
  originY: 'top',
  overlayX: 'start',
  overlayY: 'bottom',
  offsetY: -GAP,
};

/** The panel class and the favoured places of each look. */
const LOOKS = {
  card: ['message-hover-card', [BELOW, ABOVE]],
  tooltip: ['message-tooltip', [ABOVE, BELOW]],
} as const;
export type HoverCardLook = keyof typeof LOOKS;

/**
 * A card beside what the pointer rests on. Only the last wish counts, 300 ms after it. While a menu is open no
 * card opens, unless one that matches `kind` is there already.
 */
export class HoverCard {
  private overlay: OverlayRef | undefined;
  private trigger: Element | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private arrival: AbortController | undefined;
  /** The element on which the pointer has last moved. */
  private pointedAt: Element | undefined;

  constructor(
    private readonly injector: Injector,
    private readonly kind: string,
  ) {
    injector.get(DestroyRef).onDestroy(() => this.close());
  }

  /**
   * Shows the card for a trigger under the pointer. If the pointer rests and the trigger has moved below it, when a
   * panel opened there for instance, the card waits until the pointer moves. A trigger on which the pointer has moved
   * before doesn't wait.
   */
  showAtPointer(trigger: Element, content: () => Portal<unknown>, look?: HoverCardLook): void {
    this.arrival?.abort();
    if (trigger === this.pointedAt) {
      this.show(trigger, content, look);
      return;
    }
    this.arrival = new AbortController();
    const { signal } = this.arrival;
    const point = () => {
      this.pointedAt = trigger;
      this.show(trigger, content, look);
    };
    trigger.addEventListener('pointermove', point, { once: true, signal });
  }

  show(trigger: Element, content: () => Portal<unknown>, look: HoverCardLook = 'card'): void {
    this.wish(() => {
      if (this.injector.get(MenuService).hasOpenMenu(this.kind)) {
        this.close();
      } else if (this.trigger !== trigger || !this.overlay?.hasAttached()) {
        this.close();
        this.open(trigger, content(), look);
        this.trigger = trigger;
      }
    });
  }

  /** Shows the card at once, and keeps the keyboard in it until Escape leads back to its trigger. */
  enter(trigger: HTMLElement, content: () => Portal<unknown>): void {
    if (this.trigger !== trigger || !this.overlay?.hasAttached()) {
      this.close();
      this.open(trigger, content(), 'card');
      this.trigger = trigger;
    }
    const { overlay } = this;
    const card = overlay?.overlayElement;
    if (!card) {
      return;
    }
    // The next key leads to the first button of the card, which has to be there by then.
    this.injector.get(ApplicationRef).tick();
    const trap = this.injector.get(FocusTrapFactory).create(card);
    overlay.detachments().subscribe(() => trap.destroy());
    Object.assign(card, { role: 'dialog', ariaLabel: trigger.textContent, tabIndex: -1 });
    card.addEventListener('focusin', () => clearTimeout(this.timer));
    card.addEventListener('focusout', () => this.hide());
    card.addEventListener('keydown', (event) => {
      if (event.key === 'Escape') {
        event.stopPropagation();
        trigger.focus();
        this.close();
      }
    });
    card.focus();
  }

  hide(): void {
    this.arrival?.abort();
    this.wish(() => this.close());
  }

  /** Closes the card at once and drops one that was about to open. */
  close(): void {
    this.arrival?.abort();
    clearTimeout(this.timer);
    this.overlay?.dispose();
    this.overlay = undefined;
    this.trigger = undefined;
  }

  private wish(action: () => void): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(action, DELAY_MS);
  }

  private open(trigger: Element, content: Portal<unknown>, look: HoverCardLook): void {
    const [panelClass, positions] = LOOKS[look];
    const overlay = createOverlayRef(this.injector, {
      positionStrategy: createFlexibleConnectedPositionStrategy(this.injector, trigger)
        .withPositions([...positions])
        .withFlexibleDimensions(false)
        .withViewportMargin(8)
        .withPush(),
      scrollStrategy: createRepositionScrollStrategy(this.injector, { autoClose: true }),
      panelClass,
    });
    this.overlay = overlay;
    overlay.attach(content);
    const { overlayElement } = overlay;
    overlayElement.addEventListener('pointerenter', () => clearTimeout(this.timer));
    overlayElement.addEventListener('pointerleave', () => this.hide());
  }
}
