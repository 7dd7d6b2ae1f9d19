/*
 * Shows one variable with the field that fits its value: a palette select with an opacity or a
 * free text for a colour, a number for a length. Nothing is changed in place. An input leads to
 * `edit()` or `setLength()`, which emit a whole new row, and the fields follow once the parent
 * passes that row back in through `row`.
 */
import { Component, computed, input, output, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';

import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { InViewportDirective } from '@client/ui-kit/scroll/in-viewport.directive';
import { SelectComponent } from '@client/ui-kit/select/select.component';

import { RAW_OPTION, RowColor, ThemeVariableRow } from './theme-variable-rows';

/**
 * A choice in the colour select, either a palette colour or the entry for any other value.
 */
export interface PaletteOption {
  /**
   * Ends up as `paletteName` in the row, so it has to be a palette name or `RAW_OPTION`.
   */
  readonly name: string;
  readonly label: string;
  /**
   * Used as the background of the swatch, so any CSS colour will do, such as `transparent`.
   */
  readonly hex: string;
  /** The name of its hue. */
  readonly family: string;
}

/** One variable with the fields that change it. They are drawn when the row comes near the view. */
@Component({
  selector: 'halvio-theme-variable',
  imports: [FormsModule, InViewportDirective, InputFieldDirective, SelectComponent],
  template: `
    <div class="name" vynInViewport rootMargin="600px" (viewportEntered)="isNear.set(true)">
      <span>{{ row().label }}</span>
      <code>{{ row().cssVar }}</code>
    </div>
    @if (isNear()) {
      @if (color(); as color) {
        <vyn-select
          labelProperty="label"
          valueProperty="name"
          searchPlaceholder="Search by code or color"
          [attr.aria-label]="row().label"
          [enableSearch]="true"
          [searchProperties]="searched"
          [menuWidth]="200"
          [options]="options()"
          [templateRef]="option"
          [ngModel]="color.paletteName"
          (ngModelChange)="edit({ paletteName: $event })"
        />
        @if (color.paletteName === rawOption) {
          <span class="raw">
            <input
              #raw
              type="text"
              placeholder="rgba(0, 0, 0, 0.25)"
              autocomplete="off"
              [attr.aria-label]="'Value of ' + row().label"
              [value]="color.raw"
              (input)="edit({ raw: raw.value })"
            />
          </span>
        } @else {
          <span class="number">
            <input
              #opacity
              type="number"
              min="0"
              max="1"
              step="0.01"
              [attr.aria-label]="'Opacity of ' + row().label"
              [value]="color.opacity"
              (input)="setOpacity(opacity.valueAsNumber)"
              (blur)="opacity.valueAsNumber = color.opacity"
            />
          </span>
        }
      } @else {
        <span class="number">
          <input
            #length
            type="number"
            step="1"
            [attr.aria-label]="'Pixels of ' + row().label"
            [value]="px()"
            (input)="setLength(length.valueAsNumber)"
            (blur)="length.valueAsNumber = px()"
          />
          px
        </span>
      }
    }

    <ng-template #option let-one>
      <span class="option">
        <i [style.background]="one.hex"></i>{{ one.label }}<span class="family">{{ one.family }}</span>
      </span>
    </ng-template>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
      align-items: center;
      min-height: 52px;
      content-visibility: auto;
      contain-intrinsic-size: auto 52px;
    }

    .name {
      display: grid;
      flex: 1 1 200px;
      min-width: 0;

      code {
        color: var(--color-text-secondary);
        font-size: 12px;
        overflow-wrap: anywhere;
      }
    }

    vyn-select,
    .raw,
    .number {
      flex: none;
      width: 180px;
    }

    .number {
      display: flex;
      gap: 8px;
      align-items: center;

      input {
        width: 88px;
      }
    }

    @media (width < 640px) {
      :host {
        padding-bottom: 12px;
      }

      .number {
        width: auto;
      }
    }

    .option {
      display: flex;
      gap: 8px;
      align-items: center;

      i {
        width: 16px;
        height: 16px;
        border: 1px solid var(--color-border-primary);
        border-radius: 50%;
      }
    }

    .family {
      color: var(--color-text-secondary);
    }
  `,
})
export class ThemeVariableComponent {
  readonly row = input.required<ThemeVariableRow>();
  readonly options = input.required<readonly PaletteOption[]>();
  /**
   * Carries the complete row with its `cssVar` unchanged, by which the parent can find the one to
   * replace.
   */
  readonly rowChange = output<ThemeVariableRow>();

  /**
   * The template reaches only members of the class, hence this copy of the constant.
   */
  protected readonly rawOption = RAW_OPTION;
  /**
   * These are property names of `PaletteOption`. With `family` among them, a search for "blue" can
   * find colours whose label is only a code.
   */
  protected readonly searched = ['label', 'family'];
  /**
   * Nothing here sets it back, so fields that were drawn once stay when the row is scrolled away.
   */
  protected readonly isNear = signal(false);
  /**
   * `undefined` for a length, which makes the template choose the pixel field.
   */
  protected readonly color = computed(() => {
    const { value } = this.row();
    return 'color' in value ? value.color : undefined;
  });
  /**
   * The 0 is only a filler for colours, for which the template doesn't show this field.
   */
  protected readonly px = computed(() => {
    const { value } = this.row();
    return 'px' in value ? value.px : 0;
  });

  /**
   * Lays the changes over the present colour, so that the other parts survive. Switching to the
   * free text changes only `paletteName`, and the field starts with the `raw` that the row already
   * has. Switching back finds the former opacity. A row with a length emits nothing.
   */
  protected edit(changes: Partial<RowColor>): void {
    const color = this.color();
    if (color) {
      this.rowChange.emit({ ...this.row(), value: { color: { ...color, ...changes } } });
    }
  }

  /** An empty field means that the colour isn't transparent. */
  protected setOpacity(opacity: number): void {
    // 1.5 becomes 1 and -0.2 becomes 0. If the opacity was 1 before, the 1.5 changes nothing in
    // the row, so the binding doesn't rewrite the field; the blur handler in the template does.
    this.edit({ opacity: Number.isNaN(opacity) ? 1 : Math.min(1, Math.max(0, opacity)) });
  }

  protected setLength(px: number): void {
    // An empty or half-typed number arrives as NaN, which would render as `NaNpx`. The row keeps
    // its last length instead, and the field shows it again on blur. Negative lengths pass.
    if (!Number.isNaN(px)) {
      this.rowChange.emit({ ...this.row(), value: { px } });
    }
  }
}
