import { Component, input, output } from '@angular/core';

import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { Arrow_Right } from '@client/ui-kit/icons/generated/Arrow_Right';
import { IconComponent } from '@client/ui-kit/icons/icon.component';
import { OrgFace } from '@client/ui-kit/org-choice/org-choice.component';

/** A button for one of a person's orgs. Content of the element follows the name. */
@Component({
  selector: 'halvio-org-button',
  imports: [AvatarComponent, IconComponent],
  template: `
    <button type="button" (click)="choose.emit()">
      <vyn-avatar
        alt=""
        size="x-large"
        [squircle]="true"
        [src]="org().logoUrl"
        [srcVersion]="org().logoVersion"
        [name]="org().name"
        [color]="org().avatarColor"
        [loadingUser]="false"
      />
      <span class="name">{{ org().name }}</span>
      <ng-content />
      <vyn-icon class="small-icon secondary" [icon]="icons.Arrow_Right" />
    </button>
  `,
  styleUrl: './org-button.component.scss',
})
export class OrgButtonComponent {
  readonly org = input.required<OrgFace>();
  readonly choose = output();

  protected readonly icons = { Arrow_Right };
}
