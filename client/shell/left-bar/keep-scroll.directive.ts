import { DOCUMENT, Directive, ElementRef, afterEveryRender, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, throttleTime } from 'rxjs';

const NOTICE_MS = 50;

/**
 * Keeps the scroll position of a list that leaves the page and comes back, with its space or with the whole
 * bar.
 */
@Directive({ selector: '[halvioKeepScroll]', exportAs: 'halvioKeepScroll' })
export class KeepScrollDirective {
  /** True when the list isn't at its top. */
  readonly isScrolled = signal(false);

  private readonly list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private place = { left: 0, top: 0 };
  /**
   * Marks a place in the list. The browser moves the mark out when the list leaves the page, even if the list is back
   * at once.
   */
  private readonly mark = inject(DOCUMENT).createRange();

  constructor() {
    fromEvent(this.list, 'scroll')
      .pipe(throttleTime(NOTICE_MS, undefined, { leading: true, trailing: true }), takeUntilDestroyed())
      .subscribe(() => this.notePlace());
    afterEveryRender(() => this.returnToPlace());
  }

  private notePlace(): void {
    if (this.list.isConnected) {
      this.place = { left: this.list.scrollLeft, top: this.list.scrollTop };
      this.isScrolled.set(this.place.top > 0);
    }
  }

  private returnToPlace(): void {
    if (!this.list.isConnected || this.mark.startContainer === this.list) {
      return;
    }
    this.mark.setStart(this.list, 0);
    this.mark.collapse(true);
    if (this.place.left || this.place.top) {
      this.list.scrollTo({ ...this.place, behavior: 'instant' });
    }
  }
}
