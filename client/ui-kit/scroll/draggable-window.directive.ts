import { CdkDrag } from '@angular/cdk/drag-drop';
import { DestroyRef, Directive, ElementRef, afterNextRender, inject, input } from '@angular/core';

import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

import { Box, Point } from '../geometry';

/** Keeps a freely dragged floating window inside its boundary and remembers where it was left. */
@Directive({ selector: '[vynDraggableWindow]' })
export class DraggableWindowDirective {
  /** Storage key of the position; without one the window starts where the layout puts it. */
  readonly persistKey = input<string>();

  private readonly drag = inject(CdkDrag);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private boundary: Element | null = null;
  private frame: number | undefined;

  constructor() {
    const dragEnd = this.drag.ended.subscribe(() => this.persist());
    let observer: ResizeObserver | undefined;
    afterNextRender(() => {
      this.restore();
      this.boundary = this.findBoundary();
      this.clamp();
      if (typeof ResizeObserver === 'undefined') {
        return;
      }
      observer = new ResizeObserver(() => this.clampNextFrame());
      observer.observe(this.element);
      if (this.boundary) {
        observer.observe(this.boundary);
      }
    });
    inject(DestroyRef).onDestroy(() => {
      dragEnd.unsubscribe();
      observer?.disconnect();
      if (this.frame !== undefined) {
        cancelAnimationFrame(this.frame);
      }
    });
  }

  private restore(): void {
    const key = this.persistKey();
    const position = key && readPoint(BrowserStorageService.getLocalStorageItem(key));
    if (position) {
      this.drag.setFreeDragPosition(position);
    }
  }

  private persist(): void {
    const key = this.persistKey();
    if (key) {
      BrowserStorageService.setLocalStorageItem(key, JSON.stringify(this.drag.getFreeDragPosition()));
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

  private clampNextFrame(): void {
    this.frame ??= requestAnimationFrame(() => {
      this.frame = undefined;
      this.clamp();
    });
  }

  private clamp(): void {
    if (!this.boundary) {
      return;
    }
    const shift = shiftInside(this.element.getBoundingClientRect(), this.boundary.getBoundingClientRect());
    if (!shift.x && !shift.y) {
      return;
    }
    const { x, y } = this.drag.getFreeDragPosition();
    this.drag.setFreeDragPosition({ x: x + shift.x, y: y + shift.y });
    this.persist();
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
