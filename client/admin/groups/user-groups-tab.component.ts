/*
 * Supplies the template with the groups from the shared facade and with the commands for them.
 * Opening a group navigates to its page, while editing and deleting work through dialogs on top of
 * the list. The component keeps no copy of the list: ids and the presence of rows are computed
 * from the facade's sorted groups, so changes made elsewhere show up here. Its only own state is
 * the group that the menu belongs to.
 */
import { CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Component, computed, inject, input, signal } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { AdminNavigation } from '@client/orgs/admin/admin-navigation';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import { UserGroupIconComponent } from '@client/orgs/groups/user-group-icon.component';
import { UserGroupUtils } from '@client/orgs/groups/user-group-utils';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { Delete_Outline, Edit_Outline, Group_Fill, Overflow } from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { ROW_MENU_POSITIONS } from '@client/ui-kit/menu/row-menu-positions';
import { KeepRowFocusDirective } from '@client/ui-kit/scroll/keep-row-focus.directive';
import { GroupType, UserGroup } from '@common/protocol/people-records';

import { groupDeletion } from './delete-group';
import { GroupNameDialogComponent } from './group-name-dialog.component';

/** The user groups of the org, on the page about its people. */
@Component({
  selector: 'halvio-user-groups-tab',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    CdkFixedSizeVirtualScroll,
    CdkMenu,
    CdkMenuItem,
    CdkMenuTrigger,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    KeepRowFocusDirective,
    ListItemComponent,
    LoadStateComponent,
    MatTooltip,
    TooltipIfClippedDirective,
    UserGroupIconComponent,
  ],
  templateUrl: './user-groups-tab.component.html',
  styleUrl: './user-groups-tab.component.scss',
})
export class UserGroupsTabComponent {
  /** Pixels up to the window's edge, where the scroll bar stands. */
  readonly rightSideBuffer = input.required<number>();

  protected readonly groups = inject(UserGroupsFacade);
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(AdminNavigation);
  /**
   * The signal itself and not its value, so the template follows a change of role.
   */
  protected readonly canManageGroups = inject(AuthFacade).currentUserIsOwnerOrAdmin;

  /**
   * Icons and the enum below are fields because a template can reach only members of its
   * component.
   */
  protected readonly icons = { Delete_Outline, Edit_Outline, Group_Fill, Overflow };
  protected readonly menuPositions = ROW_MENU_POSITIONS;
  protected readonly GroupType = GroupType;
  /**
   * Ids in the same order as `sortedGroups`, so an index means the same group in both lists.
   */
  protected readonly keys = computed(() => this.groups.sortedGroups().map(({ id }) => id));
  /**
   * Derived from the sorted groups alone, so it is false before loading as well as for an
   * organization without groups.
   */
  protected readonly hasRows = computed(() => this.keys().length > 0);
  /** The group whose menu is open or was open last. */
  protected readonly menuGroup = signal<UserGroup | undefined>(undefined);

  /**
   * Tracks by id, so a group that comes back as a new object after a rename keeps its row.
   */
  protected readonly trackById = (_: number, { id }: UserGroup) => id;
  protected readonly sizeOf = UserGroupUtils.size;
  /**
   * Has to be made during construction, since `groupDeletion` injects its services. The returned
   * command can then be called at any time.
   */
  protected readonly delete = groupDeletion();

  protected open({ id: groupId }: UserGroup): void {
    // Hands over the id alone; the details page looks the group up in the facade and so shows its
    // current state.
    this.navigation.goTo(AdminNavAliases.UserGroup, { groupId });
  }

  protected edit(group: UserGroup): void {
    // Giving a group switches the dialog to editing; without one it would create a new group. The
    // result isn't needed, because the list follows the facade.
    void this.dialogs.open(GroupNameDialogComponent, { data: { group } });
  }

  protected reload(): void {
    void this.groups.loadGroups();
  }
}
