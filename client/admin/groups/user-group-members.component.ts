/*
 * Joins the memberships of a group with the known users and shows the result as a table. Data
 * flows from the group's id to its memberships, then to people, then to the table's configuration,
 * each step a computed signal. Two effects fetch what is missing: first the memberships, then the
 * users they name. Commands for adding and removing go through dialogs and the facade; the table
 * follows once the facade's maps change.
 */
import {
  Component,
  TemplateRef,
  computed,
  effect,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';

import { sortByText } from '@client/core/utils/sorting';
import { StringUtils } from '@client/core/utils/string-utils';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { OrgUser } from '@client/orgs/users/org-user';
import { OutsiderMarksComponent } from '@client/orgs/users/outsider-marks.component';
import { PersonCellComponent } from '@client/orgs/users/person-cell.component';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { UserRemove_Outline, User_Fill } from '@client/ui-kit/icons';
import { TableConfig, TableSort } from '@client/ui-kit/table/table-config';
import { TableComponent } from '@client/ui-kit/table/table.component';
import { UserGroup } from '@common/protocol/people-records';

import { AddGroupMembersDialogComponent } from './adding/add-group-members-dialog.component';

/** The people in a user group. Owners and admins add and remove them, unless the service does that. */
@Component({
  selector: 'halvio-user-group-members',
  imports: [ButtonComponent, OutsiderMarksComponent, PersonCellComponent, TableComponent],
  template: `
    <div class="heading">
      <h3>Members</h3>
      @if (isEditable()) {
        <button class="vyn-button vyn-primary" (click)="add()">Add members</button>
      }
    </div>
    <vyn-table
      aria-label="Members"
      failure="Couldn't load the members."
      [hasFailed]="hasFailed()"
      [tableConfig]="tableConfig()"
      [scrollRightBuffer]="rightSideBuffer()"
      [loading]="isLoading()"
      [loadingReplacesContent]="true"
      selectionToolbarSurface="Background"
      (retry)="load()"
      (sort)="tableSort.set($event)"
      (handleAction)="remove([$event.item])"
      (handleSelectionAction)="remove($event.selectedItems, true)"
    />
    <ng-template #person let-user>
      <halvio-person-cell [user]="user" [name]="user.displayName ?? ''">
        <halvio-outsider-marks [user]="user" />
      </halvio-person-cell>
    </ng-template>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: 12px;
      height: 100%;
      min-height: 0;
    }

    .heading {
      display: flex;
      align-items: center;
      justify-content: space-between;
      min-height: 32px;
    }

    h3 {
      font: var(--type-title);
    }

    vyn-table {
      flex: 1;
      min-height: 0;
    }
  `,
})
export class UserGroupMembersComponent {
  readonly group = input.required<UserGroup>();
  readonly isEditable = input.required<boolean>();
  readonly rightSideBuffer = input.required<number>();

  private readonly groups = inject(UserGroupsFacade);
  private readonly users = inject(UsersFacade);
  private readonly dialogs = inject(DialogService);
  private readonly person = viewChild.required<TemplateRef<{ $implicit: OrgUser }>>('person');
  private readonly table = viewChild.required<TableComponent<OrgUser>>(TableComponent);

  /**
   * Kept apart from `group` so that a new object for the same group, such as after a rename,
   * doesn't rerun what depends only on the id.
   */
  private readonly groupId = computed(() => this.group().id);
  /**
   * Undefined means not loaded, while an empty list means a group without members. Loading and
   * failure both rest on this difference.
   */
  private readonly members = computed(
    () => this.groups.groupMembershipsMap().get(this.groupId())?.memberships,
  );
  private readonly people = computed(() =>
    (this.members() ?? []).flatMap(({ userId }) => this.users.usersMap().get(userId) ?? []),
  );
  /**
   * Memberships at hand win over a failure, so a failed reload doesn't hide a list that can be
   * shown.
   */
  protected readonly hasFailed = computed(
    () => !this.members() && this.groups.failedToLoadMembers(this.groupId()),
  );
  /**
   * Without memberships, the table loads unless the group's count is 0. With them, it loads only
   * while nobody can be shown and some user hasn't been attempted. Of three members, one known
   * user is enough to end loading; if all three were attempted and none found, loading ends too,
   * rather than going on forever.
   */
  protected readonly isLoading = computed(() => {
    const members = this.members();
    return members
      ? this.people().length === 0 &&
          members.some(({ userId }) => !this.users.attemptedUserIdsMap().has(userId))
      : this.group().userCount !== 0;
  });

  protected readonly tableSort = signal<TableSort>({ sortProperty: 'displayName', sortDirection: 'asc' });
  /**
   * Reads the sort state, the people and the right to edit, so a change to any of them builds a
   * new configuration.
   */
  protected readonly tableConfig = computed((): TableConfig<OrgUser> => {
    const { sortProperty, sortDirection } = this.tableSort();
    const isEditable = this.isEditable();
    return {
      sortProperty,
      sortDirection,
      items: sortByText(this.people(), sortProperty as keyof OrgUser, sortDirection === 'desc', 'id'),
      // Identifies rows by user id, since sorting and updates make new arrays.
      trackBy: (_, { id }) => id,
      showHeader: true,
      selectable: isEditable,
      itemLabel: { singular: 'member', plural: 'members' },
      zeroState: {
        icon: User_Fill,
        title: 'No members yet',
        description: isEditable ? 'Add teammates to this group to get started' : undefined,
      },
      columns: [
        {
          name: 'displayName',
          label: 'Name',
          sortable: true,
          customTemplate: this.person(),
          minWidth: '190px',
        },
        ...(isEditable
          ? [
              {
                width: '44px',
                actions: [{ name: 'remove', label: 'Remove from Group', icon: UserRemove_Outline }],
              },
            ]
          : []),
      ],
      ...(isEditable && {
        selectionActions: [{ name: 'remove', label: 'Remove from group' }],
      }),
    };
  });

  constructor() {
    effect(() => {
      // Read for its dependency alone. Between two groups that are both not loaded, `members`
      // stays undefined and wouldn't trigger the effect, so the second group would never be
      // fetched.
      this.groupId();
      if (!this.members()) {
        // Untracked, so signals read while loading don't start it again. After a failure `members`
        // is still undefined, which causes no new run; the table's retry calls `load` instead.
        untracked(() => this.load());
      }
    });
    effect(() => {
      // Runs again when the memberships change, so users of newly added members are requested as
      // well.
      const ids = this.members()?.map(({ userId }) => userId) ?? [];
      untracked(() => this.users.loadUsersByIds(ids));
    });
  }

  protected load(): void {
    void this.groups.loadGroupMemberships(this.groupId());
  }

  protected add(): void {
    void this.dialogs.open(AddGroupMembersDialogComponent, { data: { groupId: this.groupId() } });
  }

  /**
   * Asks, and removes people from the group. The question names one person only if the menu was theirs, and not the
   * selection's.
   */
  protected remove(people: readonly OrgUser[], isSelection = false): void {
    // Group and ids are taken before the question, so the removal applies to what was asked about
    // even if the page or selection changes meanwhile.
    const groupId = this.groupId();
    const ids = people.map(({ id }) => id);
    // One selected person is still described by count, because the choice depends on the menu used
    // and not on the number of people.
    const whom = isSelection ? StringUtils.count(people.length, 'member') : people[0]?.displayName;
    if (ids.length === 0) {
      return;
    }
    void this.dialogs.confirm(
      {
        title: 'Remove from Group',
        message: `Are you sure you want to remove ${whom} from this group?`,
        dangerButton: 'Remove from group',
      },
      () => {
        const [first = ''] = ids;
        // The selection is cleared only after a successful removal; after a failure it stays,
        // ready for another try.
        const removal = isSelection
          ? this.groups.removeMembers(groupId, ids).then(() => this.table().clearSelection())
          : this.groups.removeMember(groupId, first);
        // A toast tells of a failure.
        removal.catch(() => undefined);
      },
    );
  }
}
