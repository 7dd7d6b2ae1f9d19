import {
  Component,
  TemplateRef,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BasePageComponent } from '@client/core/facade/base-page.component';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { isPending } from '@client/orgs/users/org-user';
import { OutsiderMarksComponent } from '@client/orgs/users/outsider-marks.component';
import { PersonCellComponent } from '@client/orgs/users/person-cell.component';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { Crown_Fill, IconComponent, Ribbon_Fill } from '@client/ui-kit/icons';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { TableCellEdit } from '@client/ui-kit/table/cells/editable-cell.component';
import { TableConfig, TableSort } from '@client/ui-kit/table/table-config';
import { TableComponent } from '@client/ui-kit/table/table.component';
import { ProfileFieldEditPolicy } from '@common/protocol/people-records';
import { Permission } from '@common/protocol/permission';

import { SelectionCommands } from './selection-commands';
import { TeammateCommands } from './teammate-commands';
import { TeammateRow, foundRows, inOrder, rowOf, teammateFilters } from './teammate-rows';

/** The table of everybody in the org, with what owners and admins can do for them. */
@Component({
  selector: 'halvio-org-teammates',
  imports: [
    IconComponent,
    LoaderComponent,
    MatTooltip,
    OutsiderMarksComponent,
    PersonCellComponent,
    TableComponent,
  ],
  templateUrl: './org-teammates.component.html',
  styleUrl: './org-teammates.component.scss',
})
export class OrgTeammatesComponent extends BasePageComponent {
  readonly rightSideBuffer = input.required<number>();
  readonly searchText = input('');
  readonly selectedFilters = input<readonly string[]>([]);

  private readonly auth = inject(AuthFacade);
  private readonly users = inject(UsersFacade);
  private readonly person = viewChild.required<TemplateRef<{ $implicit: TeammateRow }>>('person');
  private readonly table = viewChild.required<TableComponent<TeammateRow>>(TableComponent);

  private readonly isManager = this.auth.currentUserIsOwnerOrAdmin;
  private readonly canChangeRoles = this.auth.hasPermission(Permission.UpdateTeamMemberRole);
  private readonly canInviteMembers = this.auth.hasPermission(Permission.InviteTeamMember);
  private readonly hasGuests = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableGuestUsers);
  private readonly org = inject(OrgsFacade).currentOrg;
  private readonly canEditProfileFields = computed(() => {
    const policy = this.org()?.profileFieldEditPolicy ?? ProfileFieldEditPolicy.User;
    return this.isManager() && policy !== ProfileFieldEditPolicy.User;
  });

  protected readonly commands = new TeammateCommands();
  protected readonly selectionCommands = new SelectionCommands(this.commands, () =>
    this.table().clearSelection(),
  );
  protected readonly sort = signal<TableSort>({ sortProperty: 'nameWithNickname', sortDirection: 'asc' });
  protected readonly hasFailed = this.users.failedToLoadAllUsers;
  /**
   * Whether the list is on its way. A few people are known before the request has been sent, but they aren't the list.
   */
  protected readonly isLoading = computed(() => !this.users.loadedAllUsers());
  protected readonly isPending = isPending;
  protected readonly icons = { Crown_Fill, Ribbon_Fill };

  private readonly rows = computed(() => this.users.internalUsers().map(rowOf));
  private readonly filters = computed(() => {
    const selected = this.selectedFilters();
    return teammateFilters(this.rows(), this.hasGuests()).filter(({ key }) => selected.includes(key));
  });
  private readonly sorted = linkedSignal({
    source: () => ({ rows: this.rows(), sort: this.sort() }),
    computation: ({ rows, sort }, former?: { value: readonly TeammateRow[] }) =>
      inOrder(rows, sort, former?.value),
  });
  private readonly shown = computed(() => foundRows(this.sorted(), this.searchText(), this.filters()));

  protected readonly tableConfig = computed((): TableConfig<TeammateRow> => ({
    ...this.sort(),
    ...this.behaviour(),
    items: this.shown(),
    searchText: this.searchText(),
  }));

  /** The part of the configuration that doesn't change with the rows. */
  private readonly behaviour = computed(() => {
    const editable = (placeholder: string) => ({
      editable: {
        placeholder,
        canEdit: (row: TeammateRow) => this.canEditProfileFields() && !row.isConnectedUser,
      },
    });
    return {
      showHeader: true,
      trackBy: (_: number, { id }: TeammateRow) => id,
      itemLabel: { singular: 'teammate', plural: 'teammates' },
      zeroState: { title: 'Nobody matches these filters' },
      hideActions: !this.canChangeRoles() && !this.canInviteMembers(),
      selectable: this.isManager(),
      selectionActions: this.isManager() ? this.selectionCommands.actions : undefined,
      columns: [
        {
          name: 'nameWithNickname',
          label: 'Name',
          width: '40%',
          sortable: true,
          customTemplate: this.person(),
          minWidth: '190px',
        },
        { name: 'jobTitle', label: 'Job Title', sortable: true, ...editable('Enter job title') },
        { name: 'location', label: 'Location', sortable: true, ...editable('Enter location') },
        { width: '44px', actions: this.commands.actions() },
      ],
    };
  });

  protected override initializePageData(): void {
    this.load();
  }

  protected load(): void {
    void this.users.loadAllUsers();
  }

  protected edit({ item, field, value }: TableCellEdit<TeammateRow>): void {
    // A toast tells of a failure, and the old value returns.
    this.users.updateUser(item.id, { [field]: value.trim() }).catch(() => undefined);
  }
}
