import { Component, computed, input, model, output } from '@angular/core';

import { ButtonComponent } from '../button/button.component';
import { Chevron_Left } from '../icons/generated/Chevron_Left';
import { Chevron_Right } from '../icons/generated/Chevron_Right';

const KEY_STEP_PX = 16;

/** The edge of an aside: dragged it sets the width, and it carries the arrow that collapses the aside. */
@Component({
  selector: 'vyn-aside-edge',
  imports: [ButtonComponent],
  template: `
    <div class="resize-container" [class.collapsed]="isCollapsed()">
      <div
        class="resize-bar"
        role="separator"
        aria-orientation="vertical"
        aria-label="Width"
        [attr.tabindex]="isCollapsed() ? null : 0"
        [attr.aria-valuenow]="width()"
        [attr.aria-valuemin]="minWidth()"
        [attr.aria-valuemax]="maxWidth()"
        (pointerdown)="start($event)"
        (pointermove)="drag($event)"
        (pointerup)="stop()"
        (pointercancel)="stop()"
        (keydown.arrowLeft)="step(-1, $event)"
        (keydown.arrowRight)="step(1, $event)"
      ></div>
      @if (showCollapseButton()) {
        <div class="collapse-button-container">
          <button
            class="vyn-button vyn-secondary small-button"
            [attr.aria-label]="isCollapsed() ? 'Expand' : 'Collapse'"
            [icon]="pointsLeft() ? icons.Chevron_Left : icons.Chevron_Right"
            (click)="collapse.emit()"
          ></button>
        </div>
      }
    </div>
  `,
  styleUrl: './aside-edge.component.scss',
})
export class AsideEdgeComponent {
  readonly anchor = input.required<'left' | 'right'>();
  readonly isCollapsed = input.required<boolean>();
  readonly showCollapseButton = input(false);
  readonly minWidth = input.required<number>();
  readonly maxWidth = input.required<number>();
  readonly width = model.required<number>();
  /** The element whose width the edge changes. Where there is little room, it is narrower than its width says. */
  readonly resized = input<HTMLElement>();

  readonly resizeStart = output();
  readonly resizeEnd = output();
  readonly collapse = output();

  protected readonly icons = { Chevron_Left, Chevron_Right };
  protected readonly pointsLeft = computed(() => (this.anchor() === 'left') !== this.isCollapsed());

  private dragged: { readonly pointerX: number; readonly width: number } | undefined;

  protected start(event: PointerEvent): void {
    if (event.button !== 0) {
      return;
    }
    event.preventDefault();
    event.stopPropagation();
    // With the capture, moves are reported also above frames and outside of the window.
    (event.target as HTMLElement).setPointerCapture(event.pointerId);
    const width = Math.min(this.width(), this.resized()?.offsetWidth ?? Infinity);
    this.dragged = { pointerX: event.clientX, width };
    this.resizeStart.emit();
  }

  protected drag({ clientX }: PointerEvent): void {
    if (this.dragged) {
      this.resize(this.dragged.width, clientX - this.dragged.pointerX);
    }
  }

  protected stop(): void {
    if (this.dragged) {
      this.dragged = undefined;
      this.resizeEnd.emit();
    }
  }

  protected step(direction: 1 | -1, event: Event): void {
    event.preventDefault();
    this.resize(this.width(), direction * KEY_STEP_PX);
    this.resizeEnd.emit();
  }

  private resize(from: number, toTheRight: number): void {
    const wanted = from + (this.anchor() === 'left' ? toTheRight : -toTheRight);
    this.width.set(Math.round(Math.min(this.maxWidth(), Math.max(this.minWidth(), wanted))));
  }
}
