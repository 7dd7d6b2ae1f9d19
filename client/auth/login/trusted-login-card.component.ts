import { Component, input, output } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Delete_Outline } from '@client/ui-kit/icons/generated/Delete_Outline';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { TrustedLogin } from '@common/protocol/auth-records';

/** An account that has signed in on this device. It can be used again or removed from the list. */
@Component({
  selector: 'halvio-trusted-login-card',
  imports: [AvatarComponent, ButtonComponent, MatTooltip, TooltipIfClippedDirective],
  template: `
    @let member = login().member;
    @let org = login().organization.organizationName;
    <button class="account" type="button" (click)="pick.emit()">
      <vyn-avatar
        alt=""
        size="x-large"
        [src]="member.photoUrl"
        [srcVersion]="member.photoVersion"
        [name]="member.name || member.emailAddress"
        [color]="member.avatarColor"
        [loadingUser]="false"
      />
      <span class="org" matTooltip vynTooltipIfClipped [tooltip]="org">{{ org }}</span>
      @if (member.name; as name) {
        <span matTooltip vynTooltipIfClipped [tooltip]="name">{{ name }}</span>
      }
      <span class="email" matTooltip vynTooltipIfClipped [tooltip]="member.emailAddress">{{
        member.emailAddress
      }}</span>
    </button>
    <button
      class="vyn-button vyn-tertiary small-button remove"
      [attr.aria-label]="'Remove ' + member.emailAddress + ' in ' + org"
      [icon]="icons.Delete_Outline"
      (click)="remove.emit()"
    ></button>
  `,
  styleUrl: './trusted-login-card.component.scss',
})
export class TrustedLoginCardComponent {
  readonly login = input.required<TrustedLogin>();

  readonly pick = output();
  readonly remove = output();

  protected readonly icons = { Delete_Outline };
}
