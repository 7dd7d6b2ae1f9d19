import { CdkTrapFocus } from '@angular/cdk/a11y';
import { CdkConnectedOverlay, CdkOverlayOrigin, ConnectedPosition } from '@angular/cdk/overlay';
import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  inject,
  input,
  model,
  signal,
  viewChild,
} from '@angular/core';

import { DateUtils, TimeOfDay } from '@client/core/dates/date-utils';
import { EventUtils } from '@client/core/utils/event-utils';

import { Time_Duotone } from '../../icons/generated/Time_Duotone';
import { PickerTriggerComponent, TriggerType } from '../picker-trigger.component';
import { TimeInputComponent } from './time-input.component';

const GAP = 4;
/** The distance of 8 px between menu and window, plus the gap to the trigger. */
const EDGE = 8 + GAP;

const POSITIONS: ConnectedPosition[] = (['start', 'end'] as const).flatMap((x) => [
  { originX: x, overlayX: x, originY: 'bottom', overlayY: 'top', offsetY: GAP },
  { originX: x, overlayX: x, originY: 'top', overlayY: 'bottom', offsetY: -GAP },
]);

/** A button or field that opens a menu for entering a time of day. */
@Component({
  selector: 'vyn-time-picker',
  imports: [CdkConnectedOverlay, CdkOverlayOrigin, CdkTrapFocus, PickerTriggerComponent, TimeInputComponent],
  templateUrl: './time-picker.component.html',
  styleUrl: './time-picker.component.scss',
})
export class TimePickerComponent {
  readonly value = model<TimeOfDay>();
  readonly placeholder = input('Pick a time');
  readonly triggerType = input<TriggerType>('button');

  protected readonly icons = { Time_Duotone };
  protected readonly positions = POSITIONS;
  protected readonly edge = EDGE;
  protected readonly isOpen = signal(false);
  protected readonly text = computed(() => {
    const value = this.value();
    return value ? DateUtils.formatTime(value) : this.placeholder();
  });

  private readonly trigger = viewChild.required(PickerTriggerComponent);
  private readonly panel = viewChild<ElementRef<HTMLElement>>('panel');

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);

  protected toggle(): void {
    if (this.isOpen()) {
      this.close();
      return;
    }
    this.isOpen.set(true);
    afterNextRender(() => this.panel()?.nativeElement.querySelector('input')?.focus(), {
      injector: this.injector,
    });
  }

  protected close(): void {
    if (!this.isOpen()) {
      return;
    }
    if (this.panel()?.nativeElement.contains(document.activeElement)) {
      this.trigger().focus();
    }
    this.isOpen.set(false);
  }

  /** Replaces the overlay's own handling of Escape, which would lose the focus. */
  protected closeOnEscape(event: KeyboardEvent): void {
    if (event.key === 'Escape' && !EventUtils.isComposing(event)) {
      event.preventDefault();
      this.close();
    }
  }

  protected closeOnOutsideClick({ target }: MouseEvent): void {
    // The trigger closes the menu by itself.
    if (!(target instanceof Node && this.host.contains(target))) {
      this.close();
    }
  }
}
