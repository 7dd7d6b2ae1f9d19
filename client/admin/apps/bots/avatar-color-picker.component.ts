import { Component, ElementRef, computed, inject, input, output } from '@angular/core';

import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { BOT_COLORS } from '@common/apps/app-rules';

export const AVATAR_COLORS = BOT_COLORS;

/** Chooses the colour behind the initials of an app. */
@Component({
  selector: 'halvio-avatar-color-picker',
  imports: [AvatarComponent],
  template: `
    @for (color of colors; track color) {
      <button
        type="button"
        role="radio"
        [class.selected]="color === selectedColor()"
        [attr.aria-checked]="color === selectedColor()"
        [attr.aria-label]="'Avatar color ' + color"
        [tabindex]="color === reachable() ? 0 : -1"
        [attr.aria-disabled]="disabled() || null"
        (click)="choose(color)"
      >
        <vyn-avatar
          size="large"
          alt=""
          [squircle]="true"
          [src]="undefined"
          [srcVersion]="undefined"
          [name]="name()"
          [color]="color"
          [loadingUser]="false"
        />
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: 4px;
    }

    button {
      padding: 3px;
      border: 2px solid transparent;
      border-radius: var(--radius-150);

      &:hover {
        background: var(--color-surface-hover);
      }

      &.selected {
        border-color: var(--color-border-focus);
      }

      &[aria-disabled] {
        cursor: default;
        opacity: 0.6;
      }
    }
  `,
  host: {
    role: 'radiogroup',
    'aria-label': 'Avatar color',
    '[attr.aria-disabled]': 'disabled() || null',
    '(keydown.arrowright)': 'move($event, 1)',
    '(keydown.arrowdown)': 'move($event, 1)',
    '(keydown.arrowleft)': 'move($event, -1)',
    '(keydown.arrowup)': 'move($event, -1)',
  },
})
export class AvatarColorPickerComponent {
  readonly name = input.required<string>();
  readonly selectedColor = input<number>();
  readonly disabled = input(false);
  readonly colorSelected = output<number>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly colors = AVATAR_COLORS;
  /** The colours are one stop for the Tab key. */
  protected readonly reachable = computed(() => this.selectedColor() ?? AVATAR_COLORS[0]);

  protected choose(color: number): void {
    if (!this.disabled() && color !== this.selectedColor()) {
      this.colorSelected.emit(color);
    }
  }

  protected move(event: Event, step: number): void {
    event.preventDefault();
    const buttons = [...this.element.querySelectorAll('button')];
    const index = buttons.indexOf(event.target as HTMLButtonElement) + step;
    buttons.at(index % buttons.length)?.focus();
  }
}
