import {
  DOCUMENT,
  DestroyRef,
  Directive,
  ElementRef,
  EnvironmentInjector,
  afterNextRender,
  inject,
} from '@angular/core';

/**
 * When its element disappears with the focus, the control that had it before gets it back, such as the button that
 * opened the element.
 */
@Directive({ selector: '[vynReturnFocus]', host: { '(focusin)': 'remember($event)' } })
export class ReturnFocusDirective {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** Where the focus came from the last time. It counts if the opener has gone in the meantime. */
  private cameFrom: EventTarget | null = null;

  constructor() {
    const document = inject(DOCUMENT);
    const injector = inject(EnvironmentInjector);
    const before = document.activeElement;
    const giveBack = () => {
      if (document.activeElement === document.body) {
        [before, this.cameFrom].find(isThere)?.focus();
      }
    };
    const client = injector.get(DestroyRef);
    inject(DestroyRef).onDestroy(() => {
      // Nothing is drawn any more when the whole client ends.
      if (!client.destroyed) {
        afterNextRender(giveBack, { injector });
      }
    });
  }

  protected remember({ relatedTarget }: FocusEvent): void {
    if (isThere(relatedTarget) && !this.host.contains(relatedTarget)) {
      this.cameFrom = relatedTarget;
    }
  }
}

/** What lies behind a dialog can't take the focus: the person would write there without seeing it. */
const isThere = (target: EventTarget | null): target is HTMLElement =>
  target instanceof HTMLElement &&
  target.isConnected &&
  target !== target.ownerDocument.body &&
  !target.closest('[aria-hidden="true"]');
