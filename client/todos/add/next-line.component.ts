import { Component, output } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

/** Adds a line for another task. Shift+Enter does the same from the keyboard. */
@Component({
  selector: 'halvio-next-line',
  imports: [MatTooltip],
  // Pressing the button must not take the focus from the text.
  template: `
    <button
      tabindex="-1"
      matTooltip="Click to add task"
      (mousedown)="$event.preventDefault()"
      (click)="added.emit()"
    >
      <input type="checkbox" disabled aria-hidden="true" />
      Shift+Enter
    </button>
  `,
  styles: `
    @use '../lines';

    :host {
      display: block;
    }

    button {
      @include lines.line;

      width: 100%;
      color: var(--color-text-secondary);
      font: var(--type-second-line);
      text-align: start;
    }
  `,
})
export class NextLineComponent {
  readonly added = output();
}
