import { Component, computed, input } from '@angular/core';

import { PersonLinesComponent } from '@client/orgs/users/person-lines.component';
import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { ExternalOrgUser } from '@common/protocol/connection-records';

/** Somebody of the invited org: face, name and, where it isn't the name, e-mail address. */
@Component({
  selector: 'halvio-external-person',
  imports: [AvatarComponent, PersonLinesComponent],
  template: `
    <vyn-avatar
      alt=""
      [size]="isSmall() ? 'small' : 'large'"
      [src]="user().photoUrl"
      [srcVersion]="user().photoVersion"
      [name]="shownName()"
      [color]="user().avatarColor"
      [loadingUser]="false"
    />
    <halvio-person-lines [name]="shownName()" [email]="shownEmail()" />
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      gap: 12px;
      align-items: center;
      min-width: 0;
    }
  `,
})
export class ExternalPersonComponent {
  readonly user = input.required<ExternalOrgUser>();
  /** The name to show. By default the full name, or else the address. */
  readonly name = input<string>();
  readonly isSmall = input(false);

  protected readonly shownName = computed(
    () => this.name() ?? (this.user().fullName || (this.user().email ?? '')),
  );
  protected readonly shownEmail = computed(() => {
    const { email } = this.user();
    return this.isSmall() || email === this.shownName() ? undefined : email;
  });
}
