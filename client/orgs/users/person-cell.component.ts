import { Component, computed, inject, input } from '@angular/core';

import { isOutsider } from '@common/people/is-outsider';
import { UserType } from '@common/protocol/people-records';

import { buildIdentityAvatar } from '../identity-avatar/identity-avatar';
import { IdentityAvatarComponent } from '../identity-avatar/identity-avatar.component';
import { OrgUser } from './org-user';
import { PersonLinesComponent } from './person-lines.component';
import { UsersFacade } from './users.facade';

const NOBODY = buildIdentityAvatar({});

/** A person in a table: face, name and e-mail address. Marks behind the name are its content. */
@Component({
  selector: 'halvio-person-cell',
  imports: [IdentityAvatarComponent, PersonLinesComponent],
  template: `
    <halvio-identity-avatar size="large" alt="" [avatar]="avatar()" [isGuest]="isGuest()" />
    <halvio-person-lines [name]="name()" [email]="email()"><ng-content /></halvio-person-lines>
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
export class PersonCellComponent {
  readonly user = input.required<OrgUser>();
  readonly name = input.required<string>();

  private readonly avatars = inject(UsersFacade).identityAvatarMap;
  protected readonly avatar = computed(() => this.avatars().get(this.user().id) ?? NOBODY);
  protected readonly isGuest = computed(() => isOutsider(this.user()));
  /** Left out for people whose address is their name already, and for apps, whose address leads nowhere. */
  protected readonly email = computed(() => {
    const { email, userType } = this.user();
    return email === this.name() || userType === UserType.IntegrationBot ? undefined : email;
  });
}
