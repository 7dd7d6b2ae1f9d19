import { Component, input } from '@angular/core';

import { Mark } from '@client/ui-kit/icons/generated/Mark';
import { Icon } from '@client/ui-kit/icons/icon';
import { IconComponent } from '@client/ui-kit/icons/icon.component';

/** The beginning of each view of the sign-in pages: the product's mark, a heading and a line. */
@Component({
  selector: 'halvio-auth-intro',
  imports: [IconComponent],
  template: `
    <div class="marks">
      <vyn-icon class="color-zib-theme" [icon]="icons.Mark" />
      @if (sideIcon(); as icon) {
        <vyn-icon class="side-icon" [icon]="icon" />
      }
    </div>
    <h1>{{ heading() }}</h1>
    <p><ng-content /></p>
  `,
  styleUrl: './auth-intro.component.scss',
})
export class AuthIntroComponent {
  readonly heading = input.required<string>();
  /** An icon beside the mark that shows what has happened. */
  readonly sideIcon = input<Icon>();

  protected readonly icons = { Mark };
}
