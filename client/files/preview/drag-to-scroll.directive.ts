import { Directive, ElementRef, inject, input, signal } from '@angular/core';

/** The shortest drag, in pixels. A shorter movement counts as a click. */
const DRAG_THRESHOLD = 3;

interface Pan {
  readonly pointerId: number;
  readonly x: number;
  readonly y: number;
  readonly left: number;
  readonly top: number;
}

/** Scrolls an element by dragging its content with the mouse. */
@Directive({
  selector: '[halvioDragToScroll]',
  host: {
    '[style.cursor]': 'isPanning() ? "grabbing" : canDrag() ? "grab" : null',
    '(pointerdown)': 'onPanStart($event)',
    '(pointermove)': 'onPanMove($event)',
    '(pointerup)': 'onPanEnd()',
    '(pointercancel)': 'onPanEnd()',
    '(pointerleave)': 'onPanEnd()',
  },
})
export class DragToScrollDirective {
  readonly canDrag = input.required<boolean>();

  protected readonly isPanning = signal(false);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private start: Pan | undefined;

  protected onPanStart({ button, pointerId, pointerType, clientX: x, clientY: y }: PointerEvent): void {
    // The browser itself scrolls on touch.
    if (this.canDrag() && button === 0 && pointerType !== 'touch') {
      this.start = { pointerId, x, y, left: this.element.scrollLeft, top: this.element.scrollTop };
    }
  }

  protected onPanMove(event: PointerEvent): void {
    const { start } = this;
    if (!start || event.pointerId !== start.pointerId) {
      return;
    }
    const [dx, dy] = [event.clientX - start.x, event.clientY - start.y];
    if (!this.isPanning() && Math.abs(dx) + Math.abs(dy) >= DRAG_THRESHOLD) {
      // With the capture the drag goes on outside of the element and the window.
      this.element.setPointerCapture(start.pointerId);
      this.isPanning.set(true);
    }
    if (this.isPanning()) {
      event.preventDefault();
      this.element.scrollTo(start.left - dx, start.top - dy);
    }
  }

  /** The browser releases the pointer capture by itself. */
  protected onPanEnd(): void {
    this.start = undefined;
    this.isPanning.set(false);
  }
}
