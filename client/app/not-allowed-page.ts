import { Component } from '@angular/core';

import { Mark } from '@client/ui-kit/icons/generated/Mark';
import { IconComponent } from '@client/ui-kit/icons/icon.component';

/** Where a person without the right to a page ends. */
@Component({
  selector: 'app-insecure',
  imports: [IconComponent],
  template: `
    <main class="notice">
      <vyn-icon class="color-zib-theme" [icon]="icons.Mark" />
      <p role="heading" aria-level="1">You are not allowed to access this resource.</p>
    </main>
  `,
  styleUrl: './plain-page.scss',
})
export class NotAllowedPage {
  protected readonly icons = { Mark };
}
