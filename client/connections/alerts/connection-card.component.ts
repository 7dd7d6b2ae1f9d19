/*
 * Draws a card with a close button, projected content and up to three optional parts: heading,
 * text and action button. It keeps no state and decides nothing: clicks go out as closed and
 * acted, and the parent has to react to them.
 */
import { Component, input, output } from '@angular/core';

import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Close_Medium } from '@client/ui-kit/icons';

/** The frame of the corner cards about connections. A picture above the text is its content. */
@Component({
  selector: 'halvio-connection-card',
  imports: [ButtonComponent, ButtonNameDirective],
  template: `
    <button
      class="vyn-button vyn-tertiary small-button close"
      vynName="Close"
      [icon]="icons.Close_Medium"
      (click)="closed.emit()"
    ></button>
    <ng-content />
    @if (heading()) {
      <strong>{{ heading() }}</strong>
    }
    @if (text()) {
      <p>{{ text() }}</p>
    }
    @if (action(); as action) {
      <button class="vyn-button vyn-primary" (click)="acted.emit()">{{ action }}</button>
    }
  `,
  styleUrl: './connection-card.component.scss',
})
export class ConnectionCardComponent {
  /**
   * Each of these three is left out of the card when it is absent or empty, so a card without an
   * action has just the close button.
   */
  readonly heading = input<string>();
  readonly text = input<string>();
  readonly action = input<string>();
  readonly acted = output();
  readonly closed = output();

  protected readonly icons = { Close_Medium };
}
