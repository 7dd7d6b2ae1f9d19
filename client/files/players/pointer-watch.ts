import { signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, merge, switchMap, tap, throttleTime, timer } from 'rxjs';

const STILL_MS = 2000;

/**
 * Tracks whether the pointer is over an element and whether it has moved there in the last two seconds. Create
 * it in a field initializer.
 */
export class PointerWatch {
  readonly isOver = signal(false);
  readonly isMoving = signal(false);

  constructor(element: HTMLElement) {
    const moves = fromEvent(element, 'mousemove').pipe(
      throttleTime(200, undefined, { leading: true, trailing: true }),
      tap(() => this.isMoving.set(this.isOver())),
    );
    const changes = merge(
      fromEvent(element, 'mouseenter').pipe(tap(() => this.isOver.set(true))),
      fromEvent(element, 'mouseleave').pipe(tap(() => this.isOver.set(false))),
      moves,
    );
    changes
      .pipe(
        switchMap(() => timer(this.isOver() ? STILL_MS : 0)),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.isMoving.set(false));
  }
}
