import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  OnInit,
  TemplateRef,
  afterNextRender,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  model,
  output,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject, throttleTime } from 'rxjs';

import { ServiceBus } from '@client/core/bus/service-bus';
import { WindowToken } from '@client/core/environment/window-token';
import { AppShellService } from '@client/core/shell-state/app-shell.service';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

import { ButtonComponent } from '../button/button.component';
import { Pin_Fill } from '../icons/generated/Pin_Fill';
import { AsideBusEvents } from './aside-bus-events';
import { AsideEdgeComponent } from './aside-edge.component';
import { NO_OFFSETS, fitIn, offsetsOf } from './container-fit';
import { isOutsideOfAsides } from './outside-click';
import { PageSight } from './page-sight';

const MEASURE_MS = 150;
const MOVE_MS = 200;
const HIDE_DELAY_MS = 150;
/** With so many pixels of the page beside it, a floating panel still lets people see what is open there. */
const LEAST_VISIBLE = 200;

type AsideLook = 'flatCollapsed' | 'floatCollapsed' | 'flatExpanded' | 'floatExpanded';

/**
 * A panel at one side of a row. Its owner decides whether it is collapsed or floats above the page; the aside
 * only asks for it, through its outputs.
 */
@Component({
  selector: 'aside',
  imports: [AsideEdgeComponent, ButtonComponent, NgTemplateOutlet],
  templateUrl: './aside.component.html',
  styleUrl: './aside.component.scss',
  host: {
    '[class.floating]': 'isFloating()',
    '[class.anchor-left]': "anchor() === 'left'",
    '[class.anchor-right]': "anchor() === 'right'",
    '[attr.aria-hidden]': 'isEmpty() || null',
    '(keydown.escape)': 'leaveByKey($event)',
    '(keydown.tab)': 'goesByTab = true',
    '(keydown.shift.tab)': 'goesByTab = true',
    '(focusout)': 'closeWhenLeft($event)',
  },
})
export class AsideComponent implements OnInit {
  /** The id under which the person's own width is stored. */
  readonly id = input.required<string>();
  readonly isCollapsed = input<boolean>();
  readonly isFloating = input<boolean>();
  readonly width = model(312);
  readonly anchor = input<'left' | 'right'>('left');
  /** The aside floats in a container that is narrower than this. */
  readonly floatAt = input(0);
  /** The aside collapses in a container that is narrower than this, unless it floats. */
  readonly autoCollapse = input(1024);
  readonly collapseWidth = input(0);
  /** Shown in place of the content while the aside is collapsed. */
  readonly collapseTemplate = input<TemplateRef<unknown>>();
  readonly allowResize = input(false, { transform: booleanAttribute });
  readonly showResizeCollapseButton = input(false, { transform: booleanAttribute });
  /** Shows the content above the page while the collapsed aside is pointed at. */
  readonly floatCollapsedContent = input(false, { transform: booleanAttribute });
  /** True for the left bar of the shell, whose width the desktop title bar follows. */
  readonly isPrimarySidebar = input(false, { transform: booleanAttribute });
  /** The number of pixels at the right of the window that stay free while the aside floats. */
  readonly clearance = input(0);
  /** The number of pixels of the row that others take beside the page. */
  readonly taken = input(0);
  readonly minWidth = input(264);
  readonly maxWidth = input(640);

  readonly clickedOutside = output();
  readonly showCollapsedContentsChange = output<boolean>();
  readonly isCollapsedChange = output<boolean>();
  readonly isFloatingChange = output<boolean>();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly window = inject(WindowToken);
  private readonly injector = inject(Injector);
  private readonly shell = inject(AppShellService);
  private readonly destroyRef = inject(DestroyRef);

  protected readonly icons = { Pin_Fill };
  protected readonly canAnimate = signal(false);
  protected readonly isResizing = signal(false);
  /** Whether the content of the collapsed aside shows above the page, because it is pointed at. */
  protected readonly showingCollapsedContent = signal(false);
  private readonly offsets = signal(NO_OFFSETS);

  protected readonly isHidden = computed(
    () => Boolean(this.isCollapsed()) && !this.showingCollapsedContent(),
  );
  /** Whether nothing is left of the aside, so that screen readers shouldn't stop at it either. */
  protected readonly isEmpty = computed(
    () => this.isHidden() && !this.collapseTemplate() && !this.showResizeCollapseButton(),
  );
  protected readonly isAfloat = computed(() => Boolean(this.isFloating()) || this.showingCollapsedContent());
  protected readonly look = computed(
    (): AsideLook => `${this.isAfloat() ? 'float' : 'flat'}${this.isHidden() ? 'Collapsed' : 'Expanded'}`,
  );
  private readonly containerWidth = signal(Infinity);
  /** Whether the aside leaves next to nothing to see of what lies beside it. */
  readonly hidesPage = computed(
    () =>
      this.look() === 'floatExpanded' &&
      this.containerWidth() - this.clearance() - this.taken() - this.width() < LEAST_VISIBLE,
  );
  protected readonly enterAnimation = computed(() =>
    this.isAfloat() ? 'pop-in' : this.canAnimate() ? 'fade-in' : '',
  );
  protected readonly roomInRow = computed(() =>
    this.look() === 'flatExpanded' ? this.width() : this.collapseWidth(),
  );
  /** How far the floating content is from each side of the window. */
  protected readonly margins = computed(() => ({
    ...this.offsets(),
    right: this.offsets().right + this.clearance(),
  }));

  private readonly hasAutoCollapsed = signal(false);
  private readonly isAutoFloating = signal(false);
  protected readonly canPin = computed(
    () => this.showingCollapsedContent() && !this.hasAutoCollapsed() && !this.isAutoFloating(),
  );

  private readonly isWithoutHover = this.window.matchMedia('(hover: none)');
  private readonly isPointedAt = signal(false);
  private readonly ignoreMouseOut = signal(false);
  private readonly resized = new Subject<void>();
  private moveTimer: ReturnType<typeof setTimeout> | undefined;
  protected goesByTab = false;

  constructor() {
    const bus = inject(ServiceBus);
    const follow = (name: keyof typeof AsideBusEvents, ignore: boolean) =>
      bus
        .on(name)
        .pipe(takeUntilDestroyed())
        .subscribe(() => this.ignoreMouseOut.set(ignore));
    follow(AsideBusEvents.IgnoreMouseOut, true);
    follow(AsideBusEvents.ListenForMouseOut, false);

    effect(() => {
      const stored = parseInt(BrowserStorageService.getLocalStorageItem(`${this.id()}-width`) ?? '', 10);
      if (stored > 0) {
        untracked(() => this.width.set(stored));
      }
    });
    effect(() => this.showCollapsedContentsChange.emit(this.look() === 'floatExpanded'));
    effect((onCleanup) => this.hideWhenLeft(onCleanup));
    const sight = inject(PageSight);
    effect((onCleanup) => {
      if (this.look() === 'floatExpanded') {
        onCleanup(sight.hideBehind({ host: this.host, hidesPage: this.hidesPage(), anchor: this.anchor() }));
      }
    });

    const closeOnClickOutside = ({ target }: MouseEvent) => {
      if (this.isOpenAfloat() && isOutsideOfAsides(target, this.host)) {
        this.putAway();
      }
    };
    this.window.addEventListener('click', closeOnClickOutside);
    this.destroyRef.onDestroy(() => {
      this.window.removeEventListener('click', closeOnClickOutside);
      clearTimeout(this.moveTimer);
    });
    // Set after the enter animations of this render have been chosen: what is there from the start just shows.
    afterNextRender({ read: () => this.canAnimate.set(true) });
  }

  private isOpenAfloat(): boolean {
    return Boolean(this.isFloating()) && !this.isCollapsed();
  }

  /**
   * Hides floating content after somebody has chosen something in it by touch. With a mouse it hides when the
   * pointer leaves.
   */
  uncoverPageByTouch(): void {
    if (this.isWithoutHover.matches) {
      this.showingCollapsedContent.set(false);
      if (this.isOpenAfloat()) {
        this.putAway();
      }
    }
  }

  private putAway(): void {
    this.isCollapsedChange.emit(true);
    this.clickedOutside.emit();
  }

  ngOnInit(): void {
    this.measure(true);
    this.followContainer();
  }

  /** On touch screens only a tap opens the content, because browsers guess there what is pointed at. */
  protected reveal({ type }: Event): void {
    if (this.floatCollapsedContent() && (type === 'click' || !this.isWithoutHover.matches)) {
      this.isPointedAt.set(true);
      this.showingCollapsedContent.set(true);
    }
  }

  protected setPointedAt(isPointedAt: boolean): void {
    this.isPointedAt.set(isPointedAt);
  }

  /**
   * While a button is pressed, something may be dragged out of the aside: then the pointer's place at the end
   * counts.
   */
  protected leave({ buttons, currentTarget }: MouseEvent): void {
    if (buttons === 0) {
      this.setPointedAt(false);
    } else {
      const settle = () => this.setPointedAt((currentTarget as Element).matches(':hover'));
      this.window.addEventListener('mouseup', settle, { once: true });
    }
  }

  /** Collapses or expands the aside. A floating one covers the page, so the focus moves into it. */
  protected toggle(): void {
    const isOpening = Boolean(this.isCollapsed());
    if (isOpening && this.hasAutoCollapsed()) {
      // Lets it float at once: the person may be faster than the movement after which it would do so.
      clearTimeout(this.moveTimer);
      this.isFloatingChange.emit(true);
    }
    this.isCollapsedChange.emit(!isOpening);
    if (isOpening && (this.isFloating() || this.hasAutoCollapsed())) {
      this.focusAfterwards('.content :is(a, button, input)');
    }
  }

  /**
   * The channel list closes once the keyboard has left it: it would lie over what has the focus now. So does a panel that
   * hides the page when the Tab key leads there.
   */
  protected closeWhenLeft({ relatedTarget: next }: FocusEvent): void {
    const isElsewhere =
      next instanceof Element &&
      !this.host.contains(next) &&
      !next.closest('.cdk-overlay-container, vyn-emoji-panel');
    const isInTheWay = () =>
      this.isPrimarySidebar() ||
      (this.hidesPage() && this.goesByTab && (next as Element).closest('main') !== null);
    if (this.isOpenAfloat() && isElsewhere && isInTheWay()) {
      this.putAway();
    }
    this.goesByTab = false;
  }

  /** Escape closes panels, except in a text field with some text, which has its own use for the key. */
  protected leaveByKey(event: Event): void {
    const field = event.target as HTMLInputElement;
    // A check box has a value as well.
    const hasText = Boolean(field.value) && field.type !== 'checkbox';
    const isTyping = field.matches('[contenteditable="true"]') || hasText;
    const isPanel = this.isOpenAfloat() || (this.anchor() === 'right' && !this.isCollapsed());
    if (isPanel && !isTyping && !event.defaultPrevented) {
      event.preventDefault();
      this.putAway();
      this.focusAfterwards('vyn-aside-edge button');
    }
  }

  private focusAfterwards(selector: string): void {
    const focus = () => this.host.querySelector<HTMLElement>(selector)?.focus({ preventScroll: true });
    afterNextRender(focus, { injector: this.injector });
  }

  protected pin(): void {
    this.shell.setLeftBarPinning(true);
    this.showingCollapsedContent.set(false);
    this.isCollapsedChange.emit(false);
    this.move(() => this.shell.setLeftBarPinning(false), MOVE_MS);
  }

  protected keepWidth(): void {
    this.isResizing.set(false);
    BrowserStorageService.setLocalStorageItem(`${this.id()}-width`, String(this.width()));
  }

  /**
   * Hides content that was revealed once the pointer has left it, the menus opened from it, and the title
   * bar's buttons.
   */
  private hideWhenLeft(onCleanup: (cleanup: () => void) => void): void {
    const isShown = this.showingCollapsedContent();
    const isHeld = isShown && (this.isPointedAt() || this.ignoreMouseOut());
    if (this.isPrimarySidebar()) {
      this.shell.setIsHoveringOverSidebar(isHeld);
    }
    if (!isShown || isHeld || (this.isPrimarySidebar() && this.shell.isHoveringOverSidebarOrHistory())) {
      return;
    }
    const timer = setTimeout(() => this.showingCollapsedContent.set(false), HIDE_DELAY_MS);
    onCleanup(() => clearTimeout(timer));
  }

  private followContainer(): void {
    this.resized
      .pipe(throttleTime(MEASURE_MS, undefined, { leading: true, trailing: true }))
      .subscribe(() => this.measure());
    const notice = () => this.resized.next();
    const observer = new ResizeObserver(notice);
    if (this.host.parentElement) {
      observer.observe(this.host.parentElement);
    }
    this.window.addEventListener('resize', notice);
    this.destroyRef.onDestroy(() => {
      observer.disconnect();
      this.window.removeEventListener('resize', notice);
      this.resized.complete();
    });
  }

  private measure(isFirst = false): void {
    const container = this.host.parentElement;
    const width = container?.clientWidth || this.window.innerWidth;
    const now = fitIn(width, this.floatAt(), this.autoCollapse());
    const before = fitIn(this.containerWidth(), this.floatAt(), this.autoCollapse());
    this.containerWidth.set(width);
    this.isAutoFloating.set(now.shouldFloat);
    this.offsets.set(container ? offsetsOf(container, this.window) : NO_OFFSETS);

    if (isFirst) {
      this.hasAutoCollapsed.set(now.shouldCollapse);
      if (now.shouldCollapse) {
        this.isCollapsedChange.emit(true);
      }
      if (now.shouldCollapse || now.shouldFloat) {
        this.isFloatingChange.emit(true);
      }
    } else if (now.shouldCollapse !== before.shouldCollapse) {
      this.followCollapse(now.shouldCollapse);
    } else if (now.shouldFloat !== before.shouldFloat) {
      this.isFloatingChange.emit(now.shouldFloat);
    }
  }

  /**
   * Collapses and expands the aside with the container's width. One that the person has collapsed stays
   * collapsed.
   */
  private followCollapse(shouldCollapse: boolean): void {
    if (shouldCollapse && !this.isCollapsed()) {
      this.hasAutoCollapsed.set(true);
      this.isCollapsedChange.emit(true);
      this.move(() => this.isFloatingChange.emit(true), MOVE_MS);
    } else if (!shouldCollapse && this.hasAutoCollapsed()) {
      this.hasAutoCollapsed.set(false);
      this.isFloatingChange.emit(false);
      this.move(() => this.isCollapsedChange.emit(false), 0);
    }
  }

  /** Schedules the end of a movement. A newer movement cancels it. */
  private move(finish: () => void, delayMs: number): void {
    clearTimeout(this.moveTimer);
    this.moveTimer = setTimeout(finish, delayMs);
  }
}
