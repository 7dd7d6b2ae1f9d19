import { Directive, ElementRef, afterRenderEffect, inject, input, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, throttleTime } from 'rxjs';

const NOTICE_MS = 50;

/** A list that leaves the page and comes back: it stands again where it was scrolled to. */
@Directive({ selector: '[halvioKeepScroll]', exportAs: 'halvioKeepScroll' })
export class KeepScrollDirective {
  readonly isShown = input.required<boolean>({ alias: 'halvioKeepScroll' });
  /** Something of the list lies above. */
  readonly isScrolled = signal(false);

  private top = 0;

  constructor() {
    const list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    fromEvent(list, 'scroll')
      .pipe(throttleTime(NOTICE_MS, undefined, { leading: true, trailing: true }), takeUntilDestroyed())
      .subscribe(() => {
        if (list.isConnected) {
          this.top = list.scrollTop;
          this.isScrolled.set(this.top > 0);
        }
      });
    afterRenderEffect(() => {
      if (this.isShown()) {
        list.scrollTop = this.top;
      }
    });
  }
}
