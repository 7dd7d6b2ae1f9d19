import { AriaDescriber } from '@angular/cdk/a11y';
import { Service } from '@angular/core';

/**
 * Describes elements by their tooltips, unless the text is already their name: screen readers would say it
 * twice.
 */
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
