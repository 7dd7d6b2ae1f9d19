import { CdkScrollable } from '@angular/cdk/scrolling';
import {
  DestroyRef,
  Directive,
  ElementRef,
  Injectable,
  computed,
  inject,
  input,
  signal,
} from '@angular/core';

import { DropZones } from './drop-zones';

/** How far outside the panel cards are still drawn. */
const MARGIN = '500px 0px';
/** Cards that are drawn before the first look at the page: more than fit into a tall window. */
const FIRST_CARDS = 12;

/** Watches which cards come near the visible part of the panel. */
@Injectable()
export class NearView {
  private readonly scroller = inject(CdkScrollable).getElementRef().nativeElement;
  private readonly cards = new Map<Element, (isNear: boolean, height: number) => void>();
  private readonly observer = new IntersectionObserver(
    (entries) =>
      entries.forEach(({ target, isIntersecting, boundingClientRect }) =>
        this.cards.get(target)?.(isIntersecting, boundingClientRect.height),
      ),
    { root: this.scroller, rootMargin: MARGIN },
  );
  private firstCards = FIRST_CARDS;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.observer.disconnect());
  }

  isAmongFirst(): boolean {
    return this.firstCards-- > 0;
  }

  watch(card: Element, notice: (isNear: boolean, height: number) => void): () => void {
    this.cards.set(card, notice);
    this.observer.observe(card);
    return () => {
      this.cards.delete(card);
      this.observer.unobserve(card);
    };
  }
}

/** Watches which cards are near the view of the element that scrolls, on which it goes. */
@Directive({
  selector: '[halvioNearViewport]',
  hostDirectives: [CdkScrollable],
  providers: [NearView],
})
export class NearViewportDirective {}

/**
 * Tells whether its element is near enough to be drawn. One that is too far away keeps its height. One with the
 * focus stays, and during a drag all do: what is dragged may come from there.
 */
@Directive({
  selector: '[halvioNearView]',
  exportAs: 'halvioNearView',
  host: { '[style.height.px]': 'height()' },
})
export class NearViewDirective {
  private readonly view = inject(NearView);
  private readonly zones = inject(DropZones);
  private readonly near = signal(this.view.isAmongFirst());
  readonly isNear = this.near.asReadonly();
  /** The height until the element has been drawn, which is a guess. */
  readonly halvioNearView = input.required<number>();
  private readonly drawnHeight = signal<number | undefined>(undefined);
  protected readonly height = computed(() =>
    this.near() ? undefined : (this.drawnHeight() ?? this.halvioNearView()),
  );

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const stop = this.view.watch(element, (isNear, height) => {
      if (isNear) {
        this.near.set(true);
      } else if (this.near() && !this.zones.dragged() && !element.contains(document.activeElement)) {
        this.drawnHeight.set(height);
        this.near.set(false);
      }
    });
    inject(DestroyRef).onDestroy(stop);
  }
}
