import { Component, input, output } from '@angular/core';

import { ButtonNameDirective } from '../button/button-name.directive';
import { ButtonComponent } from '../button/button.component';
import { Close_Medium } from '../icons/generated/Close_Medium';

/** The frame of corner cards that tell some news. A picture above the text is its content. */
@Component({
  selector: 'vyn-alert-card',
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
    <ng-content select="blockquote, .files" />
    @if (action(); as action) {
      <button class="vyn-button vyn-primary" (click)="acted.emit()">{{ action }}</button>
    }
  `,
  styleUrl: './alert-card.component.scss',
})
export class AlertCardComponent {
  readonly heading = input<string>();
  readonly text = input<string>();
  readonly action = input<string>();
  readonly acted = output();
  readonly closed = output();

  protected readonly icons = { Close_Medium };
}
