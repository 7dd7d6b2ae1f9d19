import { InteractivityChecker } from '@angular/cdk/a11y';
import { DOCUMENT, DestroyRef, Directive, ElementRef, inject } from '@angular/core';

const CONTROLS = 'button, a[href], input, textarea, [tabindex]';

/** Goes around a list. When the control with the focus disappears, the one that takes its place gets it. */
@Directive({
  selector: '[vynKeepFocus]',
  host: { '(focusin)': 'remember($event)', '(document:pointerdown)': 'forget($event)' },
})
export class KeepFocusDirective {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly document = inject(DOCUMENT);
  private readonly checker = inject(InteractivityChecker);
  private focused: EventTarget | null = null;
  private index = 0;
  /** Elements that fade out disappear long after the last rendering. */
  private readonly changes = new MutationObserver(() => this.follow());

  constructor() {
    inject(DestroyRef).onDestroy(() => this.changes.disconnect());
  }

  protected remember({ target }: FocusEvent): void {
    this.focused = target;
    this.index = this.controls().indexOf(target as HTMLElement);
    this.changes.observe(this.host, { childList: true, subtree: true });
  }

  /** Whoever has clicked elsewhere on the page isn't brought back. Menus and dialogs belong to the list. */
  protected forget({ target }: Event): void {
    if (!this.host.contains(target as Node) && !(target as Element).closest('.cdk-overlay-container')) {
      this.changes.disconnect();
    }
  }

  private follow(): void {
    if (this.host.contains(this.focused as Node)) {
      return;
    }
    this.changes.disconnect();
    if (this.document.activeElement === this.document.body) {
      const controls = this.controls();
      [...controls.slice(this.index), ...controls.slice(0, this.index).reverse()]
        .find((control) => this.checker.isFocusable(control))
        ?.focus();
    }
  }

  private controls(): HTMLElement[] {
    return [...this.host.querySelectorAll<HTMLElement>(CONTROLS)];
  }
}
