import { CdkMenuItem } from '@angular/cdk/menu';
import { Directive, forwardRef } from '@angular/core';

/**
 * A row of emoji buttons that is one item of a menu: Up and Down pass it, Left and Right move within it. It stands
 * in for a menu item, since a menu counts only those.
 */
@Directive({
  selector: '[halvioQuickEmojiRow]',
  providers: [{ provide: CdkMenuItem, useExisting: forwardRef(() => QuickEmojiRowDirective) }],
  host: { role: 'group', 'aria-label': 'Quick reactions' },
})
export class QuickEmojiRowDirective extends CdkMenuItem {
  private get element(): HTMLElement {
    return this._elementRef.nativeElement;
  }

  private get buttons(): HTMLElement[] {
    return [...this.element.querySelectorAll('button')];
  }

  override getLabel(): string {
    return 'Quick reactions';
  }

  /** Choosing the row moves the focus to its first button; the menu stays open. */
  override trigger(): void {
    this.buttons[0]?.focus();
  }

  override _onKeydown(event: KeyboardEvent): void {
    const hasModifier = event.altKey || event.ctrlKey || event.metaKey || event.shiftKey;
    const { buttons } = this;
    const index = buttons.findIndex((button) => button === event.target);
    if (!hasModifier && event.key === 'ArrowRight') {
      buttons[Math.min(index + 1, buttons.length - 1)]?.focus();
    } else if (!hasModifier && event.key === 'ArrowLeft') {
      (buttons[index - 1] ?? this.element).focus();
    } else {
      // Enter and the like on a button press that button, and are no keys of the menu.
      if (index < 0) {
        super._onKeydown(event);
      }
      return;
    }
    event.preventDefault();
    event.stopPropagation();
  }
}
