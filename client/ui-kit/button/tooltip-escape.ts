import { OverlayKeyboardDispatcher, OverlayRef } from '@angular/cdk/overlay';
import { Service } from '@angular/core';
import { Subject } from 'rxjs';

/** Takes a tooltip away on Escape without using the key up: the person means the dialog, panel or menu below it. */
@Service({ autoProvided: false })
export class TooltipEscape extends OverlayKeyboardDispatcher {
  protected override canReceiveEvent<T>(overlay: OverlayRef, event: Event, stream: Subject<T>): boolean {
    const canReceive = super.canReceiveEvent(overlay, event, stream);
    const isTooltip = overlay.overlayElement.classList.contains('mat-mdc-tooltip-panel');
    if (canReceive && isTooltip) {
      // The tooltip stops the event that it gets, so it gets a copy.
      stream.next(new KeyboardEvent(event.type) as T);
    }
    return canReceive && !isTooltip;
  }
}
