import { Component, computed, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { UserType } from '@client/core/records/people-records';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { isOutsider } from '@common/people/is-outsider';

import { buildIdentityAvatar } from '../identity-avatar/identity-avatar';
import { IdentityAvatarComponent } from '../identity-avatar/identity-avatar.component';
import { OrgUser } from './org-user';
import { UsersFacade } from './users.facade';

const NOBODY = buildIdentityAvatar({});

/** A person in a table: face, name and e-mail address. Marks behind the name are its content. */
@Component({
  selector: 'halvio-person-cell',
  imports: [IdentityAvatarComponent, MatTooltip, TooltipIfClippedDirective],
  template: `
    <halvio-identity-avatar size="large" alt="" [avatar]="avatar()" [isGuest]="isGuest()" />
    <div class="text">
      <p class="name">
        <span matTooltip vynTooltipIfClipped [tooltip]="name()">{{ name() }}</span>
        <ng-content />
      </p>
      @if (email(); as email) {
        <p class="email" matTooltip vynTooltipIfClipped [tooltip]="email">{{ email }}</p>
      }
    </div>
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      gap: 12px;
      align-items: center;
      min-width: 0;
    }

    .text {
      flex: 1;
      min-width: 0;
    }

    .name {
      display: flex;
      gap: 4px;
      align-items: center;
      font: var(--type-strong);
    }

    .name > span,
    .email {
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }

    .email {
      color: var(--color-text-secondary);
      font: var(--type-second-line);
    }
  `,
})
export class PersonCellComponent {
  readonly user = input.required<OrgUser>();
  readonly name = input.required<string>();

  private readonly avatars = inject(UsersFacade).identityAvatarMap;
  protected readonly avatar = computed(() => this.avatars().get(this.user().id) ?? NOBODY);
  protected readonly isGuest = computed(() => isOutsider(this.user()));
  /** Nobody is shown twice by their address, and the one of an app leads nowhere. */
  protected readonly email = computed(() => {
    const { email, userType } = this.user();
    return email === this.name() || userType === UserType.IntegrationBot ? undefined : email;
  });
}
