import {
  Component,
  TemplateRef,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { MemberMarksComponent } from '@client/chat/members/roles/member-marks.component';
import {
  MANAGING_ROLES,
  ManagingRole,
  RoleChoice,
  rulesForMember,
} from '@client/chat/members/roles/role-rules';
import { memberIds } from '@client/chat/store/members/members';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { BusyIds } from '@client/core/utils/async/busy-ids';
import { StringUtils } from '@client/core/utils/string-utils';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { hasJoined } from '@client/orgs/users/org-user';
import { PersonCellComponent } from '@client/orgs/users/person-cell.component';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { TableConfig, TableRowAction, TableSort } from '@client/ui-kit/table/table-config';
import { TableComponent } from '@client/ui-kit/table/table.component';
import { Tab, TabGroupComponent } from '@client/ui-kit/tabs/tab-group.component';
import { roleWithout } from '@common/people/member-roles';
import { RoleRequestType } from '@common/protocol/chat-enums';
import { User } from '@common/protocol/people-records';

import { GroupManagementComponent } from './group-management.component';
import { MemberRow, groupRows, inOrder, memberRows, ownerCountOf, withText } from './managed-members';
import { ManagedPlace } from './managed-place';

const TOGGLES: Readonly<Record<ManagingRole, string>> = {
  Owner: 'toggleOwner',
  Administrator: 'toggleAdmin',
  Moderator: 'toggleModerator',
};

const nameOf = ({ fullName, email }: User) => fullName || email;

/** The people and groups of a channel or space, with the commands for each of them. */
@Component({
  selector: 'halvio-member-management',
  imports: [
    ButtonComponent,
    GroupManagementComponent,
    InputFieldDirective,
    LoaderComponent,
    MatTooltip,
    MemberMarksComponent,
    PersonCellComponent,
    TabGroupComponent,
    TableComponent,
  ],
  templateUrl: './member-management.component.html',
  styleUrl: './member-management.component.scss',
})
export class MemberManagementComponent {
  readonly place = input.required<ManagedPlace>();

  private readonly users = inject(UsersFacade);
  private readonly groups = inject(UserGroupsFacade);
  private readonly dialogs = inject(DialogService);
  private readonly userId = inject(AuthFacade).currentUserId;
  private readonly hasGroups = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableUserGroups);
  private readonly person = viewChild.required<TemplateRef<{ $implicit: MemberRow }>>('person');
  private readonly via = viewChild.required<TemplateRef<{ $implicit: MemberRow }>>('via');

  protected readonly kind = computed(() => this.place().kind);
  protected readonly placeName = computed(() => this.kind().toLowerCase());
  protected readonly rights = computed(() => this.place().rights());

  private readonly members = computed(() => this.place().members());
  private readonly memberIds = computed(() => memberIds(this.members().memberships));
  /** Stays true once everybody has been loaded: people who join later are added to the list without a loader. */
  private readonly isLoaded = linkedSignal<boolean, boolean>({
    source: () => this.memberIds().every((id) => this.users.attemptedUserIdsMap().has(id)),
    computation: (isComplete, former) => isComplete || former?.value === true,
  });
  protected readonly isLoading = computed(() => !this.isLoaded());
  protected readonly rows = computed(() => memberRows(this.members(), this.users.usersMap()));
  private readonly teammates = computed(() => this.rows().filter(({ user }) => !user.isConnectedUser));
  private readonly connectedUsers = computed(() => this.rows().filter(({ user }) => user.isConnectedUser));
  protected readonly groupRows = computed(() =>
    this.hasGroups() ? groupRows(this.members(), this.groups.groupsMap()) : [],
  );
  protected readonly ownerCount = computed(() => ownerCountOf(this.members()));

  protected readonly tabs = computed((): readonly Tab[] => {
    const [connected, groups] = [this.connectedUsers().length, this.groupRows().length];
    const tab = (alias: string, count: number, name: string) => ({
      alias,
      label: StringUtils.count(count, name),
    });
    return connected + groups === 0
      ? []
      : [
          tab('teammates', this.teammates().length, 'Teammate'),
          ...(connected ? [tab('guests', connected, 'Connected user')] : []),
          ...(groups ? [tab('groups', groups, 'Group')] : []),
        ];
  });
  /** Falls back to the teammates when the selected tab disappears. */
  protected readonly currentMode = linkedSignal<readonly Tab[], string>({
    source: this.tabs,
    computation: (tabs, former) => tabs.find(({ alias }) => alias === former?.value)?.alias ?? 'teammates',
  });
  protected readonly heading = computed(() =>
    this.tabs().length ? 'Members' : StringUtils.count(this.rows().length, 'Member'),
  );

  protected readonly searchTerm = signal('');
  protected readonly tableSort = signal<TableSort>({ sortProperty: 'displayName', sortDirection: 'asc' });
  /** Members for whom a command is still running. */
  protected readonly busyIds = new BusyIds();

  private readonly listed = computed(() => {
    const rows = this.currentMode() === 'guests' ? this.connectedUsers() : this.teammates();
    return inOrder(withText(rows, this.searchTerm()), this.tableSort());
  });

  protected readonly tableConfig = computed<TableConfig<MemberRow>>(() => ({
    ...this.tableSort(),
    items: this.listed(),
    trackBy: (_, { id, role }) => `${id}-${role}`,
    showHeader: true,
    searchText: this.searchTerm(),
    zeroState: { title: 'Nobody is here' },
    columns: [
      {
        name: 'displayName',
        label: 'Name',
        sortable: true,
        customTemplate: this.person(),
        minWidth: '150px',
        ...(this.hasGroups() && { width: '60%' }),
      },
      ...(this.hasGroups()
        ? [
            {
              name: 'groupCount',
              label: 'Groups',
              sortable: true,
              customTemplate: this.via(),
              minWidth: '76px',
            },
          ]
        : []),
      { actions: this.actions() },
    ],
  }));

  private readonly actions = computed((): readonly TableRowAction<MemberRow>[] => {
    const { canEditMembers } = this.rights();
    const ownId = this.userId();
    return [
      {
        name: 'remove',
        label: `Remove from ${this.kind()}`,
        hidden: ({ id }) => !canEditMembers || id === ownId,
        disabled: (row) => this.rulesOf(row).removalRefusal !== undefined,
        disabledTooltip: (row) => this.rulesOf(row).removalRefusal ?? '',
      },
      ...MANAGING_ROLES[this.kind()].map((role): TableRowAction<MemberRow> => ({
        name: TOGGLES[role],
        label: (row) => this.choiceOf(row, role).label,
        disabled: (row) => this.choiceOf(row, role).refusal !== undefined,
        disabledTooltip: (row) => this.choiceOf(row, role).refusal ?? '',
      })),
    ];
  });

  constructor() {
    effect(() => {
      const ids = this.memberIds();
      untracked(() => this.users.loadUsersByIds(ids));
    });
    if (this.hasGroups()) {
      // The records of the groups have their icons and numbers of guests. A toast reports a failure.
      this.groups.loadGroups().catch(() => undefined);
    }
  }

  protected groupNames({ viaUserGroups }: MemberRow): string {
    return viaUserGroups.map(({ name }) => name).join(', ');
  }

  protected act(action: string, row: MemberRow): void {
    const role = MANAGING_ROLES[this.kind()].find((one) => TOGGLES[one] === action);
    if (!role) {
      this.remove(row);
      return;
    }
    const choice = this.choiceOf(row, role);
    if (choice.isHeld) {
      this.takeRole(row, choice);
    } else if (choice.isDirect) {
      this.run(row, () => this.place().setRole(this.members().id, row.id, role));
    } else {
      const request = { type: RoleRequestType.SetRoleRequest, requestedRole: role, targetUserId: row.id };
      this.run(row, () => this.place().request(this.members().id, request));
    }
  }

  private remove(row: MemberRow): void {
    void this.dialogs.confirm(
      {
        title: 'Remove member',
        message: `Are you sure you want to remove ${nameOf(row.user)} from this ${this.placeName()}?`,
        dangerButton: 'Remove',
      },
      () => this.run(row, () => this.place().removeMember(this.members().id, row.user)),
    );
  }

  private takeRole(row: MemberRow, { role, isDirect }: RoleChoice): void {
    const [request, deed] = isDirect ? ['', 'remove'] : ['Request ', 'request to remove'];
    void this.dialogs.confirm(
      {
        title: `${request}Remove as ${role}`,
        message: `Are you sure you want to ${deed} ${nameOf(row.user)} as a ${this.kind()} ${role}?`,
        dangerButton: `${request}Remove`,
      },
      () =>
        this.run(row, () =>
          isDirect
            ? this.place().setRole(this.members().id, row.id, roleWithout(row.user))
            : this.place().request(this.members().id, {
                type: RoleRequestType.RemoveRoleRequest,
                targetUserId: row.id,
              }),
        ),
    );
  }

  /** Runs a command for one member, which shows its outcome in a toast. */
  private run({ id }: MemberRow, command: () => Promise<void>): void {
    void this.busyIds.during([id], () => command().catch(() => undefined));
  }

  private rulesOf({ role, roleViaGroup, groupCount, user }: MemberRow) {
    return rulesForMember(this.kind(), this.rights(), {
      role,
      roleViaGroup,
      isViaGroup: groupCount > 0,
      isLastOwner: role === 'Owner' && hasJoined(user) && this.ownerCount() === 1,
    });
  }

  private choiceOf(row: MemberRow, role: ManagingRole): RoleChoice {
    const choice = this.rulesOf(row).choices.find((one) => one.role === role);
    if (!choice) {
      throw new Error(`There is no ${role} in a ${this.placeName()}.`);
    }
    return choice;
  }
}
