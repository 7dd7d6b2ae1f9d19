/*
 * Draws the content of one stamp as large text, centred in a bordered square of 64 pixels.
 */
import { Component, input } from '@angular/core';

@Component({
  selector: 'gallery-stamp',
  template: '{{ content() }}',
  styles: `
    :host {
      display: grid;
      place-items: center;
      width: 64px;
      height: 64px;
      border: 1px solid var(--color-border-muted);
      border-radius: var(--radius-100);
      font-size: 32px;
    }
  `,
})
export class StampComponent {
  /**
   * Whoever creates the component has to set this before the first rendering, because reading a
   * required input without a value throws.
   */
  readonly content = input.required<string>();
}
