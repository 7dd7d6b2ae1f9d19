/*
 * Turns the group id given as input into the group shown, the right to edit it and a sentence on
 * who manages it. All three are computed from the facade's map, so they follow changes to the
 * group without a reload. `initializePageData` starts the loading of users and groups. Once the
 * groups are loaded, an effect leaves the page if the id has no group.
 */
import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BasePageComponent } from '@client/core/facade/base-page.component';
import { AdminNavigation } from '@client/orgs/admin/admin-navigation';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import { DetailPageComponent } from '@client/orgs/admin/detail-page.component';
import { UserGroupIconComponent } from '@client/orgs/groups/user-group-icon.component';
import { UserGroupUtils } from '@client/orgs/groups/user-group-utils';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { Group_Fill, Settings_Filled } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { GroupType } from '@common/protocol/people-records';
import { isSystemDefinedGroup } from '@common/protocol/record-questions';

import { UserGroupMembersComponent } from './user-group-members.component';
import { UserGroupSettingsComponent } from './user-group-settings.component';

/**
 * The first alias is also the initial value of `section`, so the two must change together.
 */
const SECTIONS = [
  { alias: 'details', label: 'Group Details', icon: Settings_Filled },
  { alias: 'members', label: 'Members', icon: Group_Fill },
] as const;

/**
 * Partial on purpose: a type without an entry here is explained as managed by the organization.
 */
const MANAGED_BY_THE_SYSTEM: Partial<Record<GroupType, string>> = {
  RoleDerived: "Membership is managed automatically based on teammate roles and can't be edited.",
  GuestDerived: "Automatically includes every guest user in your organization and can't be edited.",
  ConnectedDerived: "Automatically includes every connected user in your organization and can't be edited.",
  ConnectedOrgDerived:
    "Automatically includes everyone connected from this organization and can't be edited.",
};

/** The page of one user group. */
@Component({
  selector: 'halvio-user-group-details',
  imports: [
    DetailPageComponent,
    MatTooltip,
    TooltipIfClippedDirective,
    UserGroupIconComponent,
    UserGroupMembersComponent,
    UserGroupSettingsComponent,
  ],
  templateUrl: './user-group-details.component.html',
  styleUrl: './user-group-details.component.scss',
})
export class UserGroupDetailsComponent extends BasePageComponent {
  readonly groupId = input<string>();
  /** Pixels up to the window's edge, where scroll bars stand. */
  readonly rightSideBuffer = input.required<number>();

  private readonly users = inject(UsersFacade);
  protected readonly groups = inject(UserGroupsFacade);
  private readonly navigation = inject(AdminNavigation);
  private readonly canManageGroups = inject(AuthFacade).currentUserIsOwnerOrAdmin;

  protected readonly sections = SECTIONS;
  protected readonly sizeOf = UserGroupUtils.size;
  protected readonly section = signal<string>('details');
  protected readonly GroupType = GroupType;

  /**
   * Undefined while the groups are loading as well as for an unknown id; `loadedGroups` tells the
   * two apart.
   */
  protected readonly group = computed(() => this.groups.groupsMap().get(this.groupId() ?? ''));
  /**
   * False until the group is known, so editing isn't offered too early. Owners and admins can't
   * edit groups defined by the system either.
   */
  protected readonly isEditable = computed(() => {
    const group = this.group();
    return group !== undefined && this.canManageGroups() && !isSystemDefinedGroup(group);
  });
  protected readonly explanation = computed(() => {
    // A group not yet loaded is treated as `Static`, which has no entry in the table, so the text
    // about the organization shows meanwhile.
    const sentence = MANAGED_BY_THE_SYSTEM[this.group()?.groupType ?? GroupType.Static];
    return sentence
      ? { title: 'System-managed group', sentence }
      : {
          title: 'Managed by your organization',
          sentence: 'Only organization owners and admins can manage groups.',
        };
  });

  constructor() {
    super();
    effect(() => {
      // Somebody has deleted the group.
      if (this.groups.loadedGroups() && !this.group()) {
        // Signals read during navigation must not become dependencies of this effect, or their
        // changes would run it again.
        untracked(() => this.goBack());
      }
    });
  }

  protected override initializePageData(): void {
    void this.users.loadAllUsers();
    void this.groups.loadGroups();
  }

  protected goBack(): void {
    // Names the groups tab, so people return to the list of groups within the users page.
    this.navigation.goTo(AdminNavAliases.Users, { initialTab: 'groups' });
  }
}
