import { Component, computed, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { Icon } from '@client/ui-kit/icons/icon';
import { IconComponent } from '@client/ui-kit/icons/icon.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';

import { OrgUser } from '../users/org-user';

const SHOWN_MEMBERS = 3;

/** The card that opens on a user group, with those of its people who are in the channel. */
@Component({
  selector: 'halvio-user-group-details-flyout',
  imports: [AvatarComponent, IconComponent, MatTooltip, TooltipIfClippedDirective],
  templateUrl: './user-group-details-flyout.component.html',
  styleUrls: ['./flyout.scss', './user-group-details-flyout.component.scss'],
})
export class UserGroupDetailsFlyoutComponent {
  readonly name = input.required<string>();
  readonly membersSummary = input('');
  readonly svgIcon = input<Icon | ''>();
  /** A colour class; without one the icon has the preset colour `avatarColor`. */
  readonly svgIconClass = input<string>();
  readonly avatarUrl = input<string>();
  readonly avatarColor = input<number>();
  readonly avatarShape = input<string>();
  readonly isSystemGroup = input(false);
  readonly systemTooltip = input('');
  readonly membersInChannel = input<readonly OrgUser[]>([]);
  readonly loading = input(false);
  readonly deleted = input(false);

  protected readonly iconClass = computed(
    () => this.svgIconClass() || `color-preset-${this.avatarColor() ?? 0}`,
  );
  protected readonly shownMembers = computed(() => this.membersInChannel().slice(0, SHOWN_MEMBERS));
  protected readonly membersLabel = computed(() => {
    const more = this.membersInChannel().length - SHOWN_MEMBERS;
    return more > 0 ? `+${more} more in this channel` : 'In this channel';
  });
}
