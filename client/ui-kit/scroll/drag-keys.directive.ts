import { CdkDrag } from '@angular/cdk/drag-drop';
import { ApplicationRef, Directive, ElementRef, booleanAttribute, inject, input } from '@angular/core';

import { EventUtils } from '@client/core/utils/event-utils';

import { Point } from '../geometry';

const STEPS: Readonly<Record<string, Point>> = {
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
};
/** How far a window goes at one key. */
const STEP_PX = 40;

/** Lets the arrow keys move what a mouse drags, as if it had been dropped there. Goes on a handle, or on the thing. */
@Directive({
  selector: '[vynDragKeys]',
  host: {
    '[attr.aria-keyshortcuts]': "needsAlt() ? 'Alt+ArrowUp Alt+ArrowDown' : 'ArrowUp ArrowDown'",
    '(keydown)': 'press($event)',
  },
})
export class DragKeysDirective {
  /** Where the arrows alone lead to the next element, Alt makes them move this one. */
  readonly needsAlt = input(false, { transform: booleanAttribute });

  private readonly drag = inject(CdkDrag);
  private readonly app = inject(ApplicationRef);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected press(event: KeyboardEvent): void {
    const step = event.altKey === this.needsAlt() ? STEPS[event.key] : undefined;
    if (step && !this.drag.disabled) {
      EventUtils.preventBubble(event);
      if (this.drag.dropContainer) {
        this.drop(step, event);
      } else {
        this.shift(step, event);
      }
      // An element that changes its place on the page loses the focus.
      this.app.tick();
      this.host.focus();
    }
  }

  private drop({ y }: Point, event: KeyboardEvent): void {
    const { drag } = this;
    const list = drag.dropContainer;
    const items = list.getSortedItems();
    const previousIndex = items.indexOf(drag);
    const currentIndex = previousIndex + y;
    if (y && items[currentIndex]) {
      list.dropped.emit({
        ...moveOf(drag, event),
        item: drag,
        container: list,
        previousContainer: list,
        previousIndex,
        currentIndex,
        isPointerOverContainer: true,
      });
    }
  }

  private shift(step: Point, event: KeyboardEvent): void {
    const { x, y } = this.drag.getFreeDragPosition();
    this.drag.setFreeDragPosition({ x: x + step.x * STEP_PX, y: y + step.y * STEP_PX });
    this.drag.ended.emit(moveOf(this.drag, event));
  }
}

/** The event that a drag of the pointer would give. The types know no other events than those of the pointer. */
const moveOf = (source: CdkDrag, event: Event) => ({
  source,
  distance: { x: 0, y: 0 },
  dropPoint: { x: 0, y: 0 },
  event: event as MouseEvent,
});
