/*
 * Draws one picture for a user group. The template first asks for the connected org and shows its
 * avatar; without one it shows a tile with the icon that `UserGroupUtils` picks for the group type
 * and emoji. The inputs feed computed signals, so a change of type, colour or size reaches the
 * picture by itself. For a group derived from a connected org, an effect also has `OrgsFacade`
 * load the external connections, and the icon tile stands in until an org resolves.
 */
import { Component, computed, effect, inject, input } from '@angular/core';

import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { IconComponent } from '@client/ui-kit/icons/icon.component';
import { GroupType } from '@common/protocol/people-records';

import { OrgsFacade } from '../org/orgs.facade';
import { UserGroupUtils } from './user-group-utils';

/** The pictogram of a user group, or the logo of the connected org that it stands for. */
@Component({
  selector: 'halvio-user-group-icon',
  imports: [AvatarComponent, IconComponent],
  template: `
    @if (connectedOrg(); as org) {
      <vyn-avatar
        [squircle]="true"
        [src]="org.logoUrl"
        [srcVersion]="org.logoVersion"
        [name]="org.name"
        [alt]="org.name"
        [color]="org.avatarColor"
        [loadingUser]="false"
        [size]="isSmall() ? 'medium' : 'x-large'"
      />
    } @else if (icon(); as icon) {
      <div class="surface-muted border-muted tile" [class.small]="isSmall()">
        <vyn-icon [class]="colorClass()" [class.x-small-icon]="isSmall()" [icon]="icon" />
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
      flex: none;
    }
    .tile {
      width: fit-content;
      padding: 5px;
      border-radius: var(--radius-100);
    }
    .small {
      padding: 3px;
      border-radius: var(--radius-050);
    }
  `,
})
export class UserGroupIconComponent {
  readonly iconEmoji = input<string>();
  readonly iconColor = input<number>();
  readonly groupType = input<GroupType>();
  readonly externalOrgId = input<string | null>();
  readonly groupName = input<string>();
  readonly size = input<'Medium' | 'Small'>('Medium');

  private readonly orgs = inject(OrgsFacade);

  protected readonly isSmall = computed(() => this.size() === 'Small');
  private readonly isConnectedOrg = computed(() => this.groupType() === GroupType.ConnectedOrgDerived);

  protected readonly connectedOrg = computed(() =>
    this.isConnectedOrg()
      ? this.orgs.resolveConnectedOrg(this.groupName() ?? '', this.externalOrgId())
      : undefined,
  );
  /**
   * A group without a type is treated as static, so its emoji decides. If the helper finds no
   * icon, its blank result is falsy and the template draws nothing.
   */
  protected readonly icon = computed(() =>
    UserGroupUtils.userGroupSvgIcon({
      groupType: this.groupType() ?? GroupType.Static,
      iconEmoji: this.iconEmoji(),
    }),
  );
  /**
   * Colour 3 gives `color-preset-3`, and a missing colour gives `color-preset-0`. Guest and
   * connected groups have fixed classes and ignore `iconColor`.
   */
  protected readonly colorClass = computed(() => {
    const type = this.groupType();
    if (type === GroupType.GuestDerived) {
      return 'icon-info';
    }
    const isConnected = type === GroupType.ConnectedDerived || type === GroupType.ConnectedOrgDerived;
    return isConnected ? 'icon-highlight' : `color-preset-${this.iconColor() ?? 0}`;
  });

  constructor() {
    // The load sits in an effect because a computed signal such as `connectedOrg` must stay free
    // of side effects.
    effect(() => {
      if (this.isConnectedOrg()) {
        this.orgs.ensureExternalConnectionsLoaded();
      }
    });
  }
}
