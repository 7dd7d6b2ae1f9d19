import { Component, input } from '@angular/core';

import { AvatarComponent, AvatarSize } from './avatar.component';

/** What an org shows before somebody enters it. */
export interface OrgFace {
  readonly name: string;
  readonly logoUrl?: string;
  readonly logoVersion?: number;
  readonly avatarColor?: number;
}

/** The logo of an organization, or its initial. Its name stands beside it. */
@Component({
  selector: 'vyn-org-logo',
  imports: [AvatarComponent],
  template: `
    <vyn-avatar
      alt=""
      [squircle]="true"
      [size]="size()"
      [src]="org().logoUrl"
      [srcVersion]="org().logoVersion"
      [name]="org().name"
      [color]="org().avatarColor"
      [loadingUser]="false"
    />
  `,
  styles: `
    :host {
      display: block;
      flex: none;
      width: fit-content;
    }
  `,
})
export class OrgLogoComponent {
  readonly org = input.required<OrgFace>();
  readonly size = input<AvatarSize>('large');
}
