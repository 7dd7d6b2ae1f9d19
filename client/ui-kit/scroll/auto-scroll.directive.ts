import {
  AfterContentInit,
  DestroyRef,
  Directive,
  ElementRef,
  booleanAttribute,
  inject,
  input,
} from '@angular/core';

/** iOS lets a list bounce far beyond its end, so being "at the bottom" needs more room there. */
const defaultLockOffset = /iPad|iPhone|iPod/.test(navigator.userAgent) ? 74 : 30;

/** Keeps a scroll container at its bottom while its content grows, unless the person scrolled up. */
@Directive({ selector: '[vynAutoScroll]', exportAs: 'vynAutoScroll' })
export class AutoScrollDirective implements AfterContentInit {
  /* eslint-disable @angular-eslint/no-input-rename -- templates write these like plain attributes */
  readonly enabled = input(true, { alias: 'vynAutoScroll', transform: booleanAttribute });
  /** How far from the bottom, in pixels, the container still follows new content. */
  readonly lockYOffset = input(defaultLockOffset, { alias: 'lock-y-offset', transform: Number });
  /** Makes changes of attributes count as growth, unless it is empty or "false". */
  readonly observeAttributes = input('false', { alias: 'observe-attributes' });
  /* eslint-enable @angular-eslint/no-input-rename */

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private locked = false;
  private lastTop = 0;
  private lastHeight: number | undefined;
  private readonly animating = new Set<Element>();
  private frame: number | undefined;

  constructor() {
    // Listened to natively: a template listener would run change detection on every scroll tick.
    const listeners = new AbortController();
    const options = { signal: listeners.signal, passive: true };
    this.host.addEventListener('scroll', () => this.followPerson(), options);
    // Angular keeps the end of an element's first animation from everybody outside, so these listen before it.
    const early = { ...options, capture: true };
    for (const start of ['animationstart', 'transitionstart']) {
      this.host.addEventListener(start, (event) => this.animationStarted(event), early);
    }
    // An element that is hidden during its animation only reports that the animation was cancelled.
    for (const end of ['animationend', 'transitionend', 'animationcancel', 'transitioncancel']) {
      this.host.addEventListener(end, (event) => this.animationEnded(event), early);
    }
    inject(DestroyRef).onDestroy(() => {
      listeners.abort();
      this.observer.disconnect();
      this.sizes.disconnect();
      this.animating.clear();
      this.cancelFrame();
    });
  }

  private readonly observer = new MutationObserver(() => this.follow());
  /** Sizes also change when lines wrap anew, a picture loads or the container shrinks. */
  private readonly sizes = new ResizeObserver(() => {
    this.lastHeight = undefined;
    this.follow();
  });

  ngAfterContentInit(): void {
    this.observer.observe(this.host, {
      childList: true,
      subtree: true,
      attributes: !['', 'false'].includes(this.observeAttributes().toLowerCase()),
    });
    [this.host, ...this.host.children].forEach((element) => this.sizes.observe(element));
  }

  isLocked(): boolean {
    return this.locked;
  }

  /** Scrolls to the bottom and stays there, even if the person had scrolled up. */
  forceScrollDown(): void {
    this.locked = false;
    this.lastHeight = undefined;
    this.scrollDown();
  }

  /**
   * Notes whether the person has left the bottom. Only scrolling up counts, because lines that wrap anew also
   * move the bottom away. Code that scrolls for a person has to call this itself: the scroll event comes a
   * frame later, when new content may have scrolled down again.
   */
  followPerson(): void {
    const { scrollTop } = this.host;
    const movesUp = scrollTop < this.lastTop;
    this.lastTop = scrollTop;
    if (movesUp || this.locked || !this.enabled()) {
      this.updateLock();
    }
  }

  private updateLock(): void {
    const { scrollHeight, scrollTop, clientHeight } = this.host;
    this.locked = scrollHeight - scrollTop - clientHeight > this.lockYOffset();
  }

  private follow(): void {
    // While disabled, growing content moves the bottom away without a scroll event.
    if (!this.enabled()) {
      this.updateLock();
    } else if (!this.locked) {
      this.scrollDown();
    }
  }

  private scrollDown(): void {
    const height = this.host.scrollHeight;
    if (!this.enabled() || height === this.lastHeight) {
      return;
    }
    this.host.scrollTop = height;
    this.lastHeight = height;
    // The scroll event comes a frame later, when the person may have scrolled up already.
    this.lastTop = this.host.scrollTop;
  }

  private animationStarted(event: Event): void {
    const element = event.target as Element;
    // An endless animation would keep the frame loop running for ever.
    if (event instanceof AnimationEvent && !endsByItself(element, event.pseudoElement)) {
      return;
    }
    this.animating.add(element);
    if (this.animating.size === 1 && this.frame === undefined) {
      this.followAnimations();
    }
  }

  private animationEnded(event: Event): void {
    if (!this.animating.delete(event.target as Element) || this.animating.size) {
      return;
    }
    this.cancelFrame();
    this.follow();
  }

  private followAnimations(): void {
    this.frame = undefined;
    this.follow();
    for (const element of this.animating) {
      if (!this.host.contains(element)) {
        this.animating.delete(element);
      }
    }
    if (this.animating.size) {
      this.frame = requestAnimationFrame(() => this.followAnimations());
    }
  }

  private cancelFrame(): void {
    if (this.frame !== undefined) {
      cancelAnimationFrame(this.frame);
    }
    this.frame = undefined;
  }
}

/** Endless animations, such as a spinner, don't, and neither do those that go with the scrolling. */
function endsByItself(element: Element, pseudoElement: string): boolean {
  const style = getComputedStyle(element, pseudoElement || null);
  const timeline = style.getPropertyValue('animation-timeline');
  return !style.animationIterationCount.includes('infinite') && ['', 'auto'].includes(timeline);
}
