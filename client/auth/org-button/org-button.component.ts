/*
 * Shows an org's logo and name in a button with an arrow, and leaves it to the parent what a press
 * does.
 */
import { Component, input, output } from '@angular/core';

import { OrgFace, OrgLogoComponent } from '@client/ui-kit/avatar/org-logo.component';
import { Arrow_Right } from '@client/ui-kit/icons/generated/Arrow_Right';
import { IconComponent } from '@client/ui-kit/icons/icon.component';

/** A button for one of a person's orgs. Content of the element follows the name. */
@Component({
  selector: 'halvio-org-button',
  imports: [IconComponent, OrgLogoComponent],
  template: `
    <button type="button" (click)="choose.emit()">
      <vyn-org-logo size="x-large" [org]="org()" />
      <span class="name">{{ org().name }}</span>
      <ng-content />
      <vyn-icon class="small-icon secondary" [icon]="icons.Arrow_Right" />
    </button>
  `,
  styleUrl: './org-button.component.scss',
})
export class OrgButtonComponent {
  readonly org = input.required<OrgFace>();
  /**
   * Carries no value, so a parent with several of these buttons has to know from its own binding
   * which org was chosen.
   */
  readonly choose = output();

  protected readonly icons = { Arrow_Right };
}
