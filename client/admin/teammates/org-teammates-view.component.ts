import { Component, computed, effect, inject, input, linkedSignal, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, ReactiveFormsModule } from '@angular/forms';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BasePageComponent } from '@client/core/facade/base-page.component';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { searchedText } from '@client/core/forms/searched-text';
import { isSameList } from '@client/core/utils/is-same-list';
import { StringUtils } from '@client/core/utils/string-utils';
import { AdminNavigation } from '@client/orgs/admin/admin-navigation';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { Group_Fill, IconComponent } from '@client/ui-kit/icons';
import { SwapAnimateComponent, SwapDirective } from '@client/ui-kit/motion/swap-animate.component';
import { SelectComponent } from '@client/ui-kit/select/select.component';
import { TabGroupComponent } from '@client/ui-kit/tabs/tab-group.component';

import { GroupNameDialogComponent } from '../groups/group-name-dialog.component';
import { UserGroupsTabComponent } from '../groups/user-groups-tab.component';
import { InviteButtonsComponent } from '../invitations/invite-buttons.component';
import { OrgTeammatesComponent } from './org-teammates.component';
import { teammateFilters } from './teammate-rows';

/** The page about the people of the org and their groups. */
@Component({
  selector: 'halvio-org-teammates-view',
  imports: [
    ButtonComponent,
    IconComponent,
    InputFieldDirective,
    InviteButtonsComponent,
    OrgTeammatesComponent,
    ReactiveFormsModule,
    SelectComponent,
    SwapAnimateComponent,
    SwapDirective,
    TabGroupComponent,
    UserGroupsTabComponent,
  ],
  templateUrl: './org-teammates-view.component.html',
  styleUrl: './org-teammates-view.component.scss',
})
export class OrgTeammatesViewComponent extends BasePageComponent {
  readonly rightSideBuffer = input.required<number>();
  readonly initialTab = input<'teammates' | 'groups'>('teammates');

  private readonly users = inject(UsersFacade);
  private readonly groups = inject(UserGroupsFacade);
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(AdminNavigation);
  private readonly flags = inject(LaunchDarklyFacade);
  private readonly hasGuests = this.flags.hasFlag(FeatureFlag.EnableGuestUsers);
  protected readonly hasGroups = this.flags.hasFlag(FeatureFlag.EnableUserGroups);
  protected readonly canManageGroups = inject(AuthFacade).currentUserIsOwnerOrAdmin;
  protected readonly icons = { Group_Fill };

  /** The number of people in words, without a figure until all of them are loaded. */
  protected readonly teammateCount = computed(() =>
    this.users.loadedAllUsers()
      ? StringUtils.count(this.users.internalUsers().length, 'Teammate')
      : 'Teammates',
  );
  private readonly groupCount = computed(() =>
    this.groups.loadedGroups() ? StringUtils.count(this.groups.groups().length, 'Group') : 'Groups',
  );
  protected readonly tabs = computed(() => [
    { alias: 'teammates', label: this.teammateCount() },
    { alias: 'groups', label: this.groupCount() },
  ]);
  private readonly chosenTab = linkedSignal<string>(() => this.initialTab());
  protected readonly tab = computed(() => (this.hasGroups() ? this.chosenTab() : 'teammates'));

  protected readonly filterOptions = computed(
    () => teammateFilters(this.users.internalUsers(), this.hasGuests()),
    { equal: isSameList },
  );
  protected readonly filters = new FormControl<readonly string[]>([], { nonNullable: true });
  protected readonly selectedFilters = toSignal(this.filters.valueChanges, { initialValue: [] });

  protected readonly search = new FormControl('', { nonNullable: true });
  protected readonly searchText = searchedText(this.search);

  constructor() {
    super();
    effect(() => {
      if (this.hasGroups()) {
        untracked(() => void this.groups.loadGroups());
      }
    });
  }

  protected override initializePageData(): void {
    void this.users.loadAllUsers();
  }

  protected choose(tab: string): void {
    this.chosenTab.set(tab);
  }

  protected createGroup(): void {
    void this.dialogs.open<GroupNameDialogComponent, string>(GroupNameDialogComponent, {}, (groupId) =>
      this.navigation.goTo(AdminNavAliases.UserGroup, { groupId }),
    );
  }
}
