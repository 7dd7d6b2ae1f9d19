import { CdkDrag } from '@angular/cdk/drag-drop';
import {
  DestroyRef,
  Directive,
  ElementRef,
  afterNextRender,
  afterRenderEffect,
  inject,
  input,
  linkedSignal,
  output,
} from '@angular/core';

import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

import { Box, Point } from '../geometry';

/** Keeps a freely dragged floating window inside its boundary and remembers where it was left. */
@Directive({ selector: '[vynDraggableWindow]', host: { class: 'vyn-floating-window' } })
export class DraggableWindowDirective {
  /** Storage key of the position. */
  readonly persistKey = input<string>();
  /** Where the window stands until somebody drags it, from where the layout puts it. */
  readonly startAt = input<Point>({ x: 0, y: 0 });
  /** The window has its place, which may be a new one. */
  readonly settled = output();

  private readonly drag = inject(CdkDrag);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private isDragged = false;
  /** Where the person has left the window. */
  private readonly place = linkedSignal(() => {
    const key = this.persistKey();
    return key ? readPoint(BrowserStorageService.getLocalStorageItem(key)) : undefined;
  });

  constructor() {
    const subscription = this.drag.started.subscribe(() => (this.isDragged = true));
    subscription.add(
      this.drag.ended.subscribe(() => {
        this.isDragged = false;
        this.keep(this.drag.getFreeDragPosition());
      }),
    );
    afterRenderEffect(() => this.settle());
    let observer: ResizeObserver | undefined;
    afterNextRender(() => {
      if (typeof ResizeObserver === 'undefined') {
        return;
      }
      observer = new ResizeObserver(() => this.settle());
      observer.observe(this.element);
      const boundary = this.findBoundary();
      if (boundary) {
        observer.observe(boundary);
      }
    });
    inject(DestroyRef).onDestroy(() => {
      subscription.unsubscribe();
      observer?.disconnect();
    });
  }

  private keep(position: Point): void {
    this.place.set(position);
    const key = this.persistKey();
    if (key) {
      BrowserStorageService.setLocalStorageItem(key, JSON.stringify(position));
    }
  }

  private findBoundary(): Element | null {
    const setting = this.drag.boundaryElement;
    if (!setting) {
      return this.element.offsetParent;
    }
    if (typeof setting === 'string') {
      return this.element.closest(setting);
    }
    return setting instanceof ElementRef ? setting.nativeElement : setting;
  }

  private settle(): void {
    const place = this.place();
    const { x, y } = place ?? this.startAt();
    if (this.isDragged) {
      return;
    }
    this.drag.setFreeDragPosition({ x, y });
    const boundary = this.findBoundary();
    const shift =
      boundary && shiftInside(this.element.getBoundingClientRect(), boundary.getBoundingClientRect());
    if (shift && (shift.x || shift.y)) {
      const inside = { x: x + shift.x, y: y + shift.y };
      this.drag.setFreeDragPosition(inside);
      if (place) {
        this.keep(inside);
      }
    }
    this.settled.emit();
  }
}

/**
 * How far a window has to move to be inside. One that is too large is aligned with the left and top edges.
 */
export function shiftInside(window: Box, boundary: Box): Point {
  const x = Math.min(0, boundary.right - window.right);
  const y = Math.min(0, boundary.bottom - window.bottom);
  return {
    x: Math.max(x, boundary.left - window.left),
    y: Math.max(y, boundary.top - window.top),
  };
}

/** The stored position; nothing if it can't be read. */
export function readPoint(text: string | null): Point | undefined {
  try {
    const { x, y } = JSON.parse(text ?? '') as Partial<Point>;
    return Number.isFinite(x) && Number.isFinite(y) ? ({ x, y } as Point) : undefined;
  } catch {
    return undefined;
  }
}
