import { NgComponentOutlet } from '@angular/common';
import { Component, Type, booleanAttribute, computed, inject, input, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { Observable, defer, filter, retry, switchMap, take, tap, throwError } from 'rxjs';

import { LoggerService } from '@client/core/logging/logger.service';

import { drawings } from './drawings';
import { DrawingDirective } from './drawings/drawing.directive';

const RETRIES = 2;
const RETRY_DELAY_MS = 500;

/** Plays an animation of `RiveAnimations`, whose code comes with its first use, and keeps its place free. */
@Component({
  selector: 'vyn-rive',
  imports: [NgComponentOutlet],
  template: `
    @if (drawing(); as drawing) {
      <ng-container *ngComponentOutlet="drawing; inputs: { state: state(), play: play() }" />
    }
  `,
  styles: `
    :host {
      display: grid;
      flex: none;
      grid-template: 100% / 100%;
    }
  `,
  host: { '[style.height.px]': 'height()', '[style.width.px]': 'width()' },
})
export class RiveComponent {
  readonly state = input.required<number>();
  readonly fileName = input.required<string>();
  readonly artboardName = input.required<string>();
  readonly stateMachineName = input.required<string>();
  readonly inputName = input.required<string>();
  readonly height = input(32);
  readonly width = input(32);
  readonly play = input(true, { transform: booleanAttribute });

  private readonly logger = inject(LoggerService);

  private readonly isNamed = computed(() =>
    Boolean(this.fileName() && this.artboardName() && this.stateMachineName() && this.inputName()),
  );
  protected readonly drawing = signal<Type<DrawingDirective> | undefined>(undefined);

  constructor() {
    toObservable(this.isNamed)
      .pipe(
        filter(Boolean),
        take(1),
        switchMap(() => this.load(this.fileName())),
        takeUntilDestroyed(),
      )
      // If the drawing can't be loaded, its place stays empty; each failure has been logged.
      .subscribe({ next: (drawing) => this.drawing.set(drawing), error: () => undefined });
  }

  private load(fileName: string): Observable<Type<DrawingDirective>> {
    let attempt = 0;
    return defer(() => {
      attempt++;
      const load = drawings.get(fileName);
      return load ? load() : throwError(() => new Error(`There is no animation "${fileName}"`));
    }).pipe(
      tap({
        error: (error: unknown) =>
          this.logger.error('Rive animation load error', { fileName, error, attempt }),
      }),
      retry({ count: RETRIES, delay: RETRY_DELAY_MS }),
    );
  }
}
