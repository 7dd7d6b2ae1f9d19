import { CdkDrag } from '@angular/cdk/drag-drop';
import { BreakpointObserver } from '@angular/cdk/layout';
import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import { BrowserStorageService } from '@client/core/storage/browser-storage.service';
import { AsideEdgeComponent } from '@client/ui-kit/aside/aside-edge.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { ReturnFocusDirective } from '@client/ui-kit/field/return-focus.directive';
import { DraggableWindowDirective } from '@client/ui-kit/scroll/draggable-window.directive';

import { CallFacade } from '../state/call.facade';
import { STEERED_CALL } from '../state/steered-call';
import { CallShellComponent } from './call-shell.component';
import { hintAtSnapMedia } from './hint-at-snap-media';

/** Too little room for the channel list, a conversation and the call side by side. */
const NARROW = '(width < 1100px)';
const MIN_WIDTH = 460;
const GAP = 12;
const HEADER = 64;
const WIDTH_KEY = 'video-right-bar-width';

/**
 * Where the call stands: at the right of the page or, where there is no room for that, in a window above it. Both are
 * the same element, so that pictures and sound go on while the call moves.
 */
@Component({
  selector: 'halvio-call-dock',
  imports: [AsideEdgeComponent, CallShellComponent, CdkDrag, DraggableWindowDirective, ReturnFocusDirective],
  template: `
    <section
      class="dock"
      cdkDrag
      cdkDragBoundary=".body"
      vynDraggableWindow
      vynReturnFocus
      persistKey="floating-call-position"
      [startAt]="floatAt()"
      [class.floating]="isFloating()"
      [style.width.px]="isFloating() ? null : width()"
      [cdkDragDisabled]="!isFloating()"
    >
      <halvio-call-shell>
        @if (!isFloating()) {
          <vyn-aside-edge
            anchor="right"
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

  private readonly breakpoint = toSignal(inject(BreakpointObserver).observe(NARROW), { requireSync: true });
  protected readonly isFloating = computed(() => this.panelWidth() > 0 || this.breakpoint().matches);

  /** Beside an open panel, or at least below its header. */
  protected readonly floatAt = computed(() =>
    this.panelWidth() ? { x: -this.panelWidth() - GAP, y: HEADER } : { x: 0, y: 0 },
  );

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
      // Whoever joins from a corner alert must see where their microphone is open.
      if (call()) {
        untracked(() => dialogs.uncoverPage());
      }
    });
  }

  protected keepWidth(): void {
    BrowserStorageService.setLocalStorageItem(WIDTH_KEY, String(this.width()));
  }
}
