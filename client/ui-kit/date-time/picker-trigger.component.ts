import { Component, ElementRef, input, output, viewChild } from '@angular/core';

import { MatTooltip } from '@angular/material/tooltip';

import { ButtonComponent } from '../button/button.component';
import { DropdownArrow } from '../icons/generated/DropdownArrow';
import { Icon } from '../icons/icon';
import { IconComponent } from '../icons/icon.component';
import { TooltipIfClippedDirective } from '../list-item/tooltip-if-clipped.directive';

/** "input" looks like a text field. */
export type TriggerType = 'button' | 'input';

/** The button or field that opens the popup of a date or time picker and shows the chosen value. */
@Component({
  selector: 'vyn-picker-trigger',
  imports: [ButtonComponent, IconComponent, MatTooltip, TooltipIfClippedDirective],
  templateUrl: './picker-trigger.component.html',
  styleUrl: './picker-trigger.component.scss',
})
export class PickerTriggerComponent {
  readonly kind = input.required<'date' | 'time'>();
  readonly type = input.required<TriggerType>();
  readonly icon = input.required<Icon>();
  readonly text = input.required<string>();
  /** `text` is a request to choose something, not a value. */
  readonly isEmpty = input(false);
  readonly isOpen = input(false);
  readonly press = output();

  protected readonly icons = { DropdownArrow };
  private readonly button = viewChild.required<string, ElementRef<HTMLElement>>('button', {
    read: ElementRef,
  });

  focus(): void {
    this.button().nativeElement.focus();
  }
}
