import { ApplicationRef, ListenerOptions, NgZone, Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { EVENT_MANAGER_PLUGINS, EventManager } from '@angular/platform-browser';
import { fromEvent, merge } from 'rxjs';

import { WindowToken } from '../environment/window-token';

/** The events by which people ask for something. The next key is often meant for what such an event has opened. */
const ORDERS: readonly string[] = ['click', 'dblclick', 'contextmenu', 'keydown', 'submit', 'change'];

/**
 * Draws what a click or a key has changed before the next one arrives. By itself Angular waits for a timer or a frame,
 * and on a busy machine what people type meanwhile would go to what had the focus before.
 */
@Service({ autoProvided: false })
export class PromptEventManager extends EventManager {
  private readonly app = inject(ApplicationRef);

  constructor() {
    super(inject(EVENT_MANAGER_PLUGINS), inject(NgZone));
    const page = inject(WindowToken);
    merge(...ORDERS.map((name) => fromEvent(page, name)))
      .pipe(takeUntilDestroyed())
      .subscribe((event) => this.drawAfter(event));
  }

  override addEventListener(
    element: HTMLElement,
    eventName: string,
    handler: (event: Event) => unknown,
    options?: ListenerOptions,
  ): ReturnType<EventManager['addEventListener']> {
    const isOrder = ORDERS.includes(eventName.split('.', 1)[0] ?? '');
    const handle = (event: Event) => {
      const answer = handler(event);
      // Outer elements may still ask where an event happened that goes on to them. Then drawing waits until it has
      // reached the window.
      if (event.cancelBubble) {
        this.drawAfter(event);
      }
      return answer;
    };
    return super.addEventListener(element, eventName, isOrder ? handle : handler, options);
  }

  private drawAfter(event: Event): void {
    // Leaves out events whose own effect is still to come: a key would have it on the element that gets the focus now,
    // and the browser settles only after a click whether a box is checked.
    const isOver = event.type === 'keydown' ? event.defaultPrevented : !isClickOnBox(event);
    if (isOver) {
      queueMicrotask(() => this.app.destroyed || this.app.tick());
    }
  }
}

const isClickOnBox = ({ type, target }: Event) => type === 'click' && target instanceof HTMLInputElement;
