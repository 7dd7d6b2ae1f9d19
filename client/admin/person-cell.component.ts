import { Component, computed, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { buildIdentityAvatar } from '@client/orgs/identity-avatar/identity-avatar';
import { IdentityAvatarComponent } from '@client/orgs/identity-avatar/identity-avatar.component';
import { OrgUser } from '@client/orgs/users/org-user';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ExternalConnection_Fill, Guest_Fill, IconComponent } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';

const NOBODY = buildIdentityAvatar({});

/** A person in a table: face, name and e-mail address. Further marks stand in its content. */
@Component({
  selector: 'halvio-person-cell',
  imports: [IconComponent, IdentityAvatarComponent, MatTooltip, TooltipIfClippedDirective],
  template: `
    <halvio-identity-avatar size="large" alt="" [avatar]="avatar()" [isGuest]="isOutsider()" />
    <div class="text">
      <p class="name">
        <span matTooltip vynTooltipIfClipped [tooltip]="name()">{{ name() }}</span>
        <ng-content />
        @if (user().isConnectedUser) {
          <vyn-icon
            role="img"
            class="icon-highlight"
            aria-label="Connected User"
            matTooltip="Connected User"
            [icon]="icons.ExternalConnection_Fill"
          />
        }
        @if (user().isGuestUser) {
          <vyn-icon
            role="img"
            class="icon-info"
            aria-label="Guest User"
            matTooltip="Guest User"
            [icon]="icons.Guest_Fill"
          />
        }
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

    p {
      margin: 0;
    }

    .name {
      --vyn-icon-size: 16px;

      display: flex;
      gap: 4px;
      align-items: center;
      font: var(--type-strong);

      > span {
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
    }

    vyn-icon {
      flex: none;
    }

    .email {
      overflow: hidden;
      color: var(--color-text-secondary);
      font: var(--type-second-line);
      text-overflow: ellipsis;
      white-space: nowrap;
    }
  `,
})
export class PersonCellComponent {
  readonly user = input.required<OrgUser>();
  readonly name = input.required<string>();

  private readonly avatars = inject(UsersFacade).identityAvatarMap;
  protected readonly icons = { ExternalConnection_Fill, Guest_Fill };
  protected readonly avatar = computed(() => this.avatars().get(this.user().id) ?? NOBODY);
  /** Nobody is shown twice by their address. */
  protected readonly email = computed(() => {
    const { email } = this.user();
    return email === this.name() ? undefined : email;
  });
  protected readonly isOutsider = computed(() => this.user().isGuestUser || this.user().isConnectedUser);
}
