import { CdkContextMenuTrigger, CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Component, computed, inject, input, signal } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { MemberMarksComponent } from '@client/chat/members/roles/member-marks.component';
import { RoleChoice, choicesForGroup, roleName } from '@client/chat/members/roles/role-rules';
import { UserGroupIconComponent } from '@client/orgs/groups/user-group-icon.component';
import { UserGroupUtils } from '@client/orgs/groups/user-group-utils';
import { buildIdentityAvatar } from '@client/orgs/identity-avatar/identity-avatar';
import { IdentityAvatarComponent } from '@client/orgs/identity-avatar/identity-avatar.component';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { DropdownArrow, IconComponent, Overflow } from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { MenuFocusDirective } from '@client/ui-kit/menu/menu-focus.directive';
import { ROW_MENU_POSITIONS } from '@client/ui-kit/menu/row-menu-positions';

import { GroupRow, MemberRow } from './managed-members';
import { ManagedPlace } from './managed-place';

const ROW_HEIGHT = 36;
const MOST_ROWS = 9;

/** The groups of a channel or space as cards that open to their people. */
@Component({
  selector: 'halvio-group-management',
  imports: [
    ButtonComponent,
    CdkContextMenuTrigger,
    CdkFixedSizeVirtualScroll,
    CdkMenu,
    CdkMenuItem,
    CdkMenuTrigger,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    IconComponent,
    IdentityAvatarComponent,
    ListItemComponent,
    MatTooltip,
    MemberMarksComponent,
    MenuFocusDirective,
    TooltipIfClippedDirective,
    UserGroupIconComponent,
  ],
  templateUrl: './group-management.component.html',
  styleUrl: './group-management.component.scss',
})
export class GroupManagementComponent {
  readonly place = input.required<ManagedPlace>();
  readonly groups = input.required<readonly GroupRow[]>();
  readonly members = input.required<readonly MemberRow[]>();

  private readonly dialogs = inject(DialogService);
  protected readonly avatars = inject(UsersFacade).identityAvatarMap;

  protected readonly icons = { DropdownArrow, Overflow };
  protected readonly nobody = buildIdentityAvatar({});
  protected readonly rowHeight = ROW_HEIGHT;
  protected readonly menuPositions = ROW_MENU_POSITIONS;
  protected readonly sizeOf = UserGroupUtils.size;
  protected readonly kind = computed(() => this.place().kind);
  protected readonly canEditMembers = computed(() => this.place().rights().canEditMembers);

  protected readonly expandedGroups = signal<ReadonlySet<string>>(new Set());
  /**
   * Groups that were opened at least once. Their list of people stays in the page, so that it can fold up.
   */
  protected readonly renderedGroups = signal<ReadonlySet<string>>(new Set());
  /** The group whose menu is open or was open last. */
  protected readonly menuGroup = signal<GroupRow | undefined>(undefined);
  protected readonly choices = computed(() =>
    choicesForGroup(this.kind(), this.place().rights(), this.menuGroup()?.role ?? 'Contributor'),
  );
  protected readonly canRemove = computed(() => {
    const { canEditMembers, canEditMembersFromAbove } = this.place().rights();
    return canEditMembers || canEditMembersFromAbove;
  });

  private readonly membersByGroup = computed(() => {
    const found = new Map<string, MemberRow[]>();
    for (const member of this.members()) {
      for (const { id } of member.viaUserGroups) {
        found.set(id, [...(found.get(id) ?? []), member]);
      }
    }
    return found;
  });

  protected membersOf({ id }: GroupRow): readonly MemberRow[] {
    return this.membersByGroup().get(id) ?? [];
  }

  protected heightOf(group: GroupRow): number {
    return Math.min(this.membersOf(group).length, MOST_ROWS) * ROW_HEIGHT;
  }

  protected toggle({ id }: GroupRow): void {
    this.renderedGroups.update((ids) => new Set(ids).add(id));
    this.expandedGroups.update((ids) => {
      const changed = new Set(ids);
      if (!changed.delete(id)) {
        changed.add(id);
      }
      return changed;
    });
  }

  protected remove(group: GroupRow): void {
    const place = this.kind().toLowerCase();
    void this.dialogs.confirm(
      {
        title: 'Remove group?',
        message: `Are you sure you want to remove "${group.name}" from this ${place}? Members who are in this ${place} only via this group will lose access.`,
        dangerButton: 'Remove',
      },
      () => this.run(this.place().removeGroup(this.place().members().id, group)),
    );
  }

  protected changeRole(group: GroupRow, { role, isHeld }: RoleChoice): void {
    const kind = this.kind();
    if (isHeld) {
      void this.dialogs.confirm(
        {
          title: `Remove as ${kind} ${role}?`,
          message: `Are you sure you want to remove "${group.name}" as a ${kind} ${role}? Its members will return to the default member role unless granted access individually.`,
          dangerButton: 'Remove',
        },
        () => this.run(this.place().setGroupRole(this.place().members().id, group.id, 'Contributor')),
      );
      return;
    }
    const name = roleName(kind, role);
    const { guestUserCount, connectedUserCount } = group.group ?? {};
    const counts = { groupType: group.groupType, guestUserCount, connectedUserCount };
    const warning = UserGroupUtils.externalRoleGrantWarning(counts, name);
    void this.dialogs.confirm(
      {
        title: `Make ${name}?`,
        message: `All members of "${group.name}" will be granted ${name} in this ${kind.toLowerCase()}.${warning}`,
        primaryButton: `Make ${name}`,
      },
      () => this.run(this.place().setGroupRole(this.place().members().id, group.id, role)),
    );
  }

  /** Runs a command, which shows its outcome in a toast. */
  private run(command: Promise<void>): void {
    command.catch(() => undefined);
  }
}
