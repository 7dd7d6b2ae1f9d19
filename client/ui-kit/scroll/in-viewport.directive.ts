import { DestroyRef, Directive, ElementRef, afterNextRender, inject, input, output } from '@angular/core';

/** Emits each time its element comes into view. */
@Directive({ selector: '[vynInViewport]' })
export class InViewportDirective {
  readonly disabled = input(false);
  /** How far outside the viewport, or its scrolling box, an element still counts as in view. Read once, at the first rendering. */
  readonly rootMargin = input('0px');

  readonly viewportEntered = output();

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    let observer: IntersectionObserver | undefined;
    afterNextRender(() => {
      if (typeof IntersectionObserver === 'undefined') {
        return;
      }
      observer = new IntersectionObserver(
        (entries) => {
          for (const entry of entries) {
            if (entry.isIntersecting && !this.disabled()) {
              this.viewportEntered.emit();
            }
          }
        },
        { rootMargin: this.rootMargin(), scrollMargin: this.rootMargin() },
      );
      observer.observe(host);
    });
    inject(DestroyRef).onDestroy(() => observer?.disconnect());
  }
}
