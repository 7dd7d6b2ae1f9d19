import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  Directive,
  ElementRef,
  TemplateRef,
  afterNextRender,
  contentChild,
  effect,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';

/**
 * Marks the template that `vyn-swap-animate` draws for its model. Give it the model as well
 * (`<ng-template [vynSwap]="badge()" let-badge>`) where the template needs the model's type.
 */
@Directive({ selector: 'ng-template[vynSwap]' })
export class SwapDirective<T> {
  readonly vynSwap = input<T>();
  readonly template = inject<TemplateRef<{ $implicit: T }>>(TemplateRef);

  static ngTemplateContextGuard<T>(_: SwapDirective<T>, _context: unknown): _context is { $implicit: T } {
    return true;
  }
}

/** Cross-fades and resizes its content when the model changes. */
@Component({
  selector: 'vyn-swap-animate',
  imports: [NgTemplateOutlet],
  template: `
    <div class="swap-box" [class.fill-height]="fillHeight()" #box>
      <div class="swap-content" [class.fill-height]="fillHeight()" #content>
        @if (swap(); as swap) {
          <ng-container *ngTemplateOutlet="swap.template; context: { $implicit: shown() }" />
        }
      </div>
    </div>
  `,
  styleUrl: './swap-animate.component.scss',
  host: { '[class.fill-height]': 'fillHeight()' },
})
export class SwapAnimateComponent<T> {
  readonly model = input.required<T>();
  readonly fadeMs = input(140);
  readonly resizeMs = input(200);
  readonly timing = input('ease');
  readonly fillHeight = input(false);

  protected readonly swap = contentChild<SwapDirective<T>>(SwapDirective);
  protected readonly shown = signal<T | undefined>(undefined);

  private readonly box = viewChild.required<ElementRef<HTMLElement>>('box');
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');
  private isFirst = true;
  private newestRun = 0;

  constructor() {
    effect(() => {
      const model = this.model();
      if (this.isFirst) {
        this.shown.set(model);
      } else {
        untracked(() => void this.run());
      }
      this.isFirst = false;
    });

    afterNextRender(() => {
      const { style } = this.box().nativeElement;
      style.setProperty('--fade-duration', `${this.fadeMs()}ms`);
      style.setProperty('--resize-duration', `${this.resizeMs()}ms`);
      style.setProperty('--timing', this.timing());
    });
  }

  /** Runs the animation. If a newer run starts meanwhile, only that one cleans up. */
  private async run(): Promise<void> {
    const run = ++this.newestRun;
    const box = this.box().nativeElement;
    const content = this.content().nativeElement;

    box.classList.add('animating');
    content.style.opacity = '0';
    await transitionEnd(content, this.fadeMs() + 50);

    const height = Math.ceil(box.getBoundingClientRect().height);
    box.style.height = `${height}px`;
    this.shown.set(this.model());
    await nextFrame();
    await nextFrame();
    if (run !== this.newestRun) {
      return;
    }

    const newHeight = Math.ceil(content.getBoundingClientRect().height);
    if (newHeight !== height) {
      box.classList.add('resizing');
      box.style.height = `${newHeight}px`;
      await transitionEnd(box, Math.max(50, this.resizeMs() + 50));
      if (run !== this.newestRun) {
        return;
      }
    }
    box.classList.remove('resizing');
    box.style.height = '';

    content.style.opacity = '1';
    await transitionEnd(content, this.fadeMs() + 50);
    if (run === this.newestRun) {
      box.classList.remove('animating');
    }
  }
}

function nextFrame(): Promise<void> {
  return new Promise((resolve) => requestAnimationFrame(() => resolve()));
}

/**
 * Resolves at the end of the element's transition, after `maxMs` at the latest, and at once if it has none.
 */
function transitionEnd(element: HTMLElement, maxMs: number): Promise<void> {
  const { transitionDuration } = getComputedStyle(element);
  if (!transitionDuration.split(',').some((duration) => parseFloat(duration) > 0)) {
    return Promise.resolve();
  }
  return new Promise((resolve) => {
    const end = (event?: Event) => {
      if (event && event.target !== element) {
        return;
      }
      clearTimeout(timer);
      element.removeEventListener('transitionend', end);
      resolve();
    };
    const timer = setTimeout(end, maxMs);
    element.addEventListener('transitionend', end);
  });
}
