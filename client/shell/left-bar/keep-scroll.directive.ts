import { DestroyRef, Directive, ElementRef, inject, signal } from '@angular/core';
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
  private isAway = false;

  constructor() {
    fromEvent(this.list, 'scroll')
      .pipe(throttleTime(NOTICE_MS, undefined, { leading: true, trailing: true }), takeUntilDestroyed())
      .subscribe(() => this.notePlace());
    // A list that leaves the page loses its size, so this also reports its return, before it is painted.
    const observer = new ResizeObserver(() => this.followPage());
    observer.observe(this.list);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }

  private notePlace(): void {
    if (this.list.isConnected && !this.isAway) {
      this.place = { left: this.list.scrollLeft, top: this.list.scrollTop };
      this.isScrolled.set(this.place.top > 0);
    }
  }

  private followPage(): void {
    const wasAway = this.isAway;
    this.isAway = !this.list.isConnected;
    if (wasAway && !this.isAway) {
      this.list.scrollTo({ ...this.place, behavior: 'instant' });
    }
  }
}
