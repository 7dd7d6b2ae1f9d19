import { AriaDescriber } from '@angular/cdk/a11y';
import { Service } from '@angular/core';

/** Tooltips describe what they belong to. Where its name says the same, screen readers would say it twice. */
@Service({ autoProvided: false })
export class TooltipDescriber extends AriaDescriber {
  override describe(host: Element, message: string, role?: string): void;
  override describe(host: Element, message: HTMLElement): void;
  override describe(host: Element, message: string | HTMLElement, role?: string): void {
    if (typeof message !== 'string') {
      super.describe(host, message);
    } else if (!(host.ariaLabel ?? host.textContent).includes(message)) {
      super.describe(host, message, role);
    }
  }
}
