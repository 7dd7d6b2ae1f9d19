import { DOCUMENT, Injector, Service, afterNextRender, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';

import { WindowToken } from '@client/core/environment/window-token';
import { LoggerService } from '@client/core/logging/logger.service';
import { EventUtils } from '@client/core/utils/event-utils';

import { EmojiRecord } from '../emoji-record';
import { PanelPosition, TriggerRectangle, placePanel } from './panel-placement';

export const PANEL_ID = 'floating-emoji-panel';

const OFF_SCREEN: PanelPosition = { top: -9000, right: -9000 };
/** The panel keeps its place for this time while it fades out. */
const FADE_MS = 200;

/**
 * The one floating emoji panel of a window, next to whatever opened it. `vyn-emoji-panel-host` shows it.
 * What opens it has the class "emoji-trigger".
 */
@Service()
export class VynEmojiService {
  private readonly document = inject(DOCUMENT);
  private readonly window = inject(WindowToken);
  private readonly logger = inject(LoggerService);
  private readonly injector = inject(Injector);

  private readonly isInitialized = signal(false);
  private readonly isShown = signal(false);
  private readonly position = signal(OFF_SCREEN);
  private readonly extraClass = signal<string | null>(null);
  private readonly openingCount = signal(0);
  private readonly messageId = signal<string | undefined>(undefined);

  /** True from the first opening on: the panel is created then and stays. */
  readonly panelIsInitialized = this.isInitialized.asReadonly();
  readonly panelIsShown = this.isShown.asReadonly();
  /** Counts the openings, also when the panel moves from one trigger to another. */
  readonly openings = this.openingCount.asReadonly();
  readonly panelPosition = this.position.asReadonly();
  readonly panelClass = this.extraClass.asReadonly();
  /** The message whose reaction button has opened the panel. */
  readonly currentMessageId = this.messageId.asReadonly();

  private onSelect: ((emoji: EmojiRecord) => void) | undefined;
  private focusedBefore: Element | null = null;
  private fadeOut: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    fromEvent<MouseEvent>(this.document, 'click')
      .pipe(takeUntilDestroyed())
      .subscribe((event) => {
        if (this.isShown() && this.panel() && !isPartOfPanel(event)) {
          this.hideEmojiPanel();
        }
      });
    // In the capture phase, so that the key doesn't reach a dialog or menu under the panel.
    fromEvent<KeyboardEvent>(this.window, 'keydown', { capture: true })
      .pipe(takeUntilDestroyed())
      .subscribe((event) => {
        if (this.isShown() && event.key === 'Escape' && !EventUtils.isComposing(event)) {
          event.stopImmediatePropagation();
          event.preventDefault();
          this.hideEmojiPanel();
        }
      });
  }

  /**
   * Opens the panel. `onSelect` gets every emoji that is picked until the panel closes; callers that want
   * only one call `hideEmojiPanel`. `rectangle` replaces the event's target, and `panelClass` holds only for
   * this opening.
   */
  showPanel(
    messageId: string | undefined,
    event: MouseEvent | undefined,
    onSelect: (emoji: EmojiRecord) => void,
    alignToTrigger = false,
    rectangle?: TriggerRectangle,
    panelClass: string | null = null,
  ): void {
    // Read at once, because the event loses its target before the panel is there.
    const trigger = rectangle ?? triggerOf(event)?.getBoundingClientRect();
    const open = () => {
      clearTimeout(this.fadeOut);
      if (!this.isShown()) {
        this.focusedBefore = this.document.activeElement;
      }
      this.messageId.set(messageId);
      this.extraClass.set(panelClass);
      if (trigger && this.panel()) {
        this.position.set(placePanel(trigger, pointerOf(event, trigger), this.window, alignToTrigger));
      } else {
        this.logger.error('Cannot position emoji panel: missing trigger and custom position');
      }
      this.onSelect = onSelect;
      this.isShown.set(true);
      this.openingCount.update((count) => count + 1);
    };
    if (this.isInitialized()) {
      open();
    } else {
      this.isInitialized.set(true);
      afterNextRender(open, { injector: this.injector });
    }
  }

  hideEmojiPanel(): void {
    this.messageId.set(undefined);
    this.onSelect = undefined;
    if (!this.isShown()) {
      return;
    }
    this.isShown.set(false);
    if (this.panel()?.contains(this.document.activeElement) && this.focusedBefore instanceof HTMLElement) {
      this.focusedBefore.focus();
    }
    this.focusedBefore = null;
    this.fadeOut = setTimeout(() => {
      this.position.set(OFF_SCREEN);
      this.extraClass.set(null);
    }, FADE_MS);
  }

  handleSelectEmoji(emoji: EmojiRecord): void {
    this.onSelect?.(emoji);
  }

  private panel(): HTMLElement | null {
    return this.document.getElementById(PANEL_ID);
  }
}

function triggerOf(event: MouseEvent | undefined): Element | undefined {
  const target = event?.target;
  return target instanceof Element ? (target.closest('.emoji-trigger') ?? target) : undefined;
}

/** The place of the click. A button that was pressed by key has none, so its own place counts. */
function pointerOf(event: MouseEvent | undefined, trigger: TriggerRectangle): { x: number; y: number } {
  return event?.clientX || event?.clientY
    ? { x: event.clientX, y: event.clientY }
    : { x: trigger.left + trigger.width / 2, y: trigger.top + trigger.height / 2 };
}

/** The event's path also contains elements that the click has removed from the page. */
function isPartOfPanel(event: MouseEvent): boolean {
  return event
    .composedPath()
    .some(
      (part) => part instanceof Element && (part.id === PANEL_ID || part.classList.contains('emoji-trigger')),
    );
}
