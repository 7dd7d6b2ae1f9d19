import { Directive, ElementRef, inject, input, output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, throttleTime } from 'rxjs';

/** Emits when a scroll container is near its top or bottom, so that its owner can load more. */
@Directive({ selector: '[vynScrollIsNearEdge]' })
export class ScrollIsNearEdgeDirective {
  readonly edgeToCheck = input<'top' | 'bottom' | 'both'>('bottom');
  /** Distance in pixels that counts as near. */
  readonly edgeOffset = input(150);

  readonly nearTopEdge = output();
  readonly nearBottomEdge = output();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    fromEvent(this.host, 'scroll', { passive: true })
      .pipe(throttleTime(100, undefined, { leading: true, trailing: true }), takeUntilDestroyed())
      .subscribe(() => this.check());
  }

  private check(): void {
    const { scrollTop, scrollHeight, clientHeight } = this.host;
    const edge = this.edgeToCheck();
    if (edge !== 'bottom' && scrollTop <= this.edgeOffset()) {
      this.nearTopEdge.emit();
    }
    if (edge !== 'top' && scrollHeight - scrollTop - clientHeight <= this.edgeOffset()) {
      this.nearBottomEdge.emit();
    }
  }
}
