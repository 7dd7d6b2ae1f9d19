import { CdkDrag } from '@angular/cdk/drag-drop';
import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  afterRenderEffect,
  computed,
  effect,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { fromEvent, map } from 'rxjs';

import { AppShellService } from '@client/core/shell-state/app-shell.service';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';
import { AsideEdgeComponent } from '@client/ui-kit/aside/aside-edge.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { DragKeysDirective } from '@client/ui-kit/scroll/drag-keys.directive';
import { raise } from '@client/ui-kit/dialog/raise';
import { ReturnFocusDirective } from '@client/ui-kit/field/return-focus.directive';
import { Grab } from '@client/ui-kit/icons';
import { DraggableWindowDirective } from '@client/ui-kit/scroll/draggable-window.directive';

import { CallFacade } from '../state/call.facade';
import { STEERED_CALL } from '../state/steered-call';
import { CallShellComponent } from './call-shell.component';
import { hintAtSnapMedia } from './hint-at-snap-media';

const MIN_WIDTH = 460;
/** The least room for the call, a conversation and the tray beside the channel list. */
const LEAST_ROOM = MIN_WIDTH + 280 + 48;
const GAP = 12;
const HEADER = 64;
/** In a window below this width the call takes the upper end of the page. */
const NARROW = 768;
const WIDTH_KEY = 'video-right-bar-width';

/**
 * Holds the call: at the right of the page or, where there is no room for that, in a window above it. Both are the same
 * element, so that pictures and sound go on while the call moves.
 */
@Component({
  selector: 'halvio-call-dock',
  imports: [
    AsideEdgeComponent,
    ButtonComponent,
    CallShellComponent,
    CdkDrag,
    DraggableWindowDirective,
    DragKeysDirective,
    ReturnFocusDirective,
  ],
  template: `
    <section
      #dock
      class="dock"
      cdkDrag
      cdkDragBoundary=".body"
      vynDraggableWindow
      vynReturnFocus
      persistKey="floating-call-position"
      [startAt]="floatAt()"
      [attr.popover]="isCovered() ? 'manual' : null"
      [class.floating]="isFloating()"
      [class.above-dialogs]="isCovered()"
      [style.width.px]="isFloating() ? null : width()"
      [cdkDragDisabled]="!isFloating()"
    >
      @if (isFloating()) {
        <button
          class="vyn-button vyn-secondary small-button grip"
          aria-label="Move call"
          [icon]="icons.Grab"
          vynDragKeys
        ></button>
      }
      <halvio-call-shell>
        @if (!isFloating()) {
          <vyn-aside-edge
            anchor="right"
            [resized]="dock"
            [isCollapsed]="false"
            [minWidth]="minWidth"
            [maxWidth]="maxWidth"
            [(width)]="width"
            (resizeEnd)="keepWidth()"
          />
        }
      </halvio-call-shell>
    </section>
  `,
  styleUrl: './call-dock.component.scss',
  providers: [{ provide: STEERED_CALL, useExisting: CallFacade }],
})
export class CallDockComponent {
  /** The width of the panel that is open beside the page, and takes the call's place there. */
  readonly panelWidth = input(0);

  private readonly dock = viewChild.required<ElementRef<HTMLElement>>('dock');
  private readonly shell = inject(AppShellService);
  private readonly windowWidth = toSignal(fromEvent(window, 'resize').pipe(map(() => innerWidth)), {
    initialValue: innerWidth,
  });
  /** Whether a dialog covers the page. The call shows above it, since the person's microphone may be open. */
  protected readonly isCovered = inject(DialogService).hidesPage;
  protected readonly isFloating = computed(() => {
    const room = this.windowWidth() - this.shell.leftBarRoom();
    return this.isCovered() || this.panelWidth() > 0 || room < LEAST_ROOM;
  });

  /**
   * The place of the window: beside an open panel, and below the buttons at the top where that leaves enough of the
   * page.
   */
  protected readonly floatAt = computed(() => ({
    x: this.panelWidth() && !this.isCovered() ? -this.panelWidth() - GAP : 0,
    y: this.isCovered() || this.panelWidth() || this.windowWidth() >= NARROW ? HEADER : 0,
  }));

  protected readonly icons = { Grab };
  protected readonly minWidth = MIN_WIDTH;
  protected readonly maxWidth = 1200;
  protected readonly width = signal(
    Math.max(MIN_WIDTH, Number(BrowserStorageService.getLocalStorageItem(WIDTH_KEY))),
  );

  constructor() {
    hintAtSnapMedia();
    const { call } = inject(CallFacade);
    const dialogs = inject(DialogService);
    effect(() => {
      // Shows the call to people who have joined from a corner alert, since their microphone is open there.
      if (call()) {
        untracked(() => dialogs.uncoverPage());
      }
    });
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const injector = inject(Injector);
    effect(() => {
      // The browser takes the focus from the window while that sinks back to the page.
      const { activeElement } = document;
      if (!this.isCovered() && activeElement instanceof HTMLElement && host.contains(activeElement)) {
        afterNextRender(() => activeElement.focus(), { injector });
      }
    });
    afterRenderEffect(() => {
      // Puts the call above a dialog that has just opened.
      if (dialogs.pageCovers() && this.isCovered()) {
        raise(this.dock().nativeElement);
      }
    });
  }

  protected keepWidth(): void {
    BrowserStorageService.setLocalStorageItem(WIDTH_KEY, String(this.width()));
  }
}
