import { Component, computed, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { User, UserType } from '@client/core/records/people-records';
import {
  Crown_Fill,
  ExternalConnection_Fill,
  Guest_Fill,
  Icon,
  IconComponent,
  Ribbon_Fill,
  Shield_Fill,
} from '@client/ui-kit/icons';
import { MemberRole } from '@common/people/member-roles';

import { ManagingRole, PlaceKind, isManaging, roleName } from './role-rules';

const ROLE_ICONS: Readonly<Record<ManagingRole, Icon>> = {
  Owner: Crown_Fill,
  Administrator: Ribbon_Fill,
  Moderator: Shield_Fill,
};

interface Mark {
  readonly name: string;
  readonly icon: Icon;
  readonly color: string;
}

/**
 * The marks behind the name of a member or group: the role in this place, and whether somebody is from
 * outside.
 */
@Component({
  selector: 'halvio-member-marks',
  imports: [IconComponent, MatTooltip],
  template: `
    @for (mark of marks(); track mark.name) {
      <vyn-icon
        role="img"
        [class]="mark.color"
        [attr.aria-label]="mark.name"
        [icon]="mark.icon"
        [matTooltip]="mark.name"
      />
    }
    @if (user()?.userType === UserType.IntegrationBot) {
      <span class="vyn-badge vyn-app-badge">APP</span>
    }
  `,
  styles: `
    :host {
      --vyn-icon-size: 16px;

      display: inline-flex;
      flex: none;
      gap: 4px;
      align-items: center;
    }

    .role {
      color: var(--color-icon-secondary);
    }

    .connected {
      color: var(--color-icon-highlight);
    }

    .guest {
      color: var(--color-icon-info);
    }

    .vyn-app-badge {
      margin: 0;
    }
  `,
})
export class MemberMarksComponent {
  readonly kind = input.required<PlaceKind>();
  readonly role = input.required<MemberRole>();
  /** Undefined for groups. */
  readonly user = input<User>();

  protected readonly UserType = UserType;
  protected readonly marks = computed((): readonly Mark[] => {
    const [role, user] = [this.role(), this.user()];
    return [
      ...(isManaging(role)
        ? [{ name: roleName(this.kind(), role), icon: ROLE_ICONS[role], color: 'role' }]
        : []),
      ...(user?.isConnectedUser
        ? [{ name: 'Connected User', icon: ExternalConnection_Fill, color: 'connected' }]
        : []),
      ...(user?.isGuestUser ? [{ name: 'Guest User', icon: Guest_Fill, color: 'guest' }] : []),
    ];
  });
}
