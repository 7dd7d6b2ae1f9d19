/*
 * Shows the small marks behind a name: an icon for a managing role, then the marks for outsiders
 * and a badge for bots. Contributors and guests get no icon, because isManaging turns them away.
 * The marks about the person need a user record and are left out without one.
 */
import { Component, computed, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { OutsiderMarksComponent } from '@client/orgs/users/outsider-marks.component';
import { Crown_Fill, Icon, IconComponent, Ribbon_Fill, Shield_Fill } from '@client/ui-kit/icons';
import { MemberRole } from '@common/people/member-roles';
import { User, UserType } from '@common/protocol/people-records';

import { ManagingRole, PlaceKind, isManaging, roleName } from './role-rules';

/**
 * Keyed by each managing role, so a further role doesn't compile until it has an icon.
 */
const ROLE_ICONS: Readonly<Record<ManagingRole, Icon>> = {
  Owner: Crown_Fill,
  Administrator: Ribbon_Fill,
  Moderator: Shield_Fill,
};

/**
 * The marks behind the name of a member or group: the role in this place, and whether somebody is from
 * outside.
 */
@Component({
  selector: 'halvio-member-marks',
  imports: [IconComponent, MatTooltip, OutsiderMarksComponent],
  template: `
    @if (managing(); as role) {
      <vyn-icon role="img" [attr.aria-label]="role.name" [icon]="role.icon" [matTooltip]="role.name" />
    }
    @if (user(); as user) {
      <halvio-outsider-marks [user]="user" />
      @if (user.userType === UserType.IntegrationBot) {
        <span class="vyn-badge vyn-app-badge">APP</span>
      }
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

    vyn-icon {
      color: var(--color-icon-secondary);
    }
  `,
})
export class MemberMarksComponent {
  readonly kind = input.required<PlaceKind>();
  readonly role = input.required<MemberRole>();
  /** Undefined for groups. */
  readonly user = input<User>();

  /**
   * A template reaches only members of its class, so the enum has to be one.
   */
  protected readonly UserType = UserType;
  protected readonly managing = computed(() => {
    // Kept in a constant so that isManaging can narrow its type, which the lookup in ROLE_ICONS
    // needs. An Administrator in a channel gets the name "Channel Admin" and the ribbon.
    const role = this.role();
    return isManaging(role) ? { name: roleName(this.kind(), role), icon: ROLE_ICONS[role] } : undefined;
  });
}
