import { Component, computed, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { GroupType, User, UserGroup } from '@client/core/records/people-records';
import { StringUtils } from '@client/core/utils/string-utils';
import { UserGroupUtils } from '@client/orgs/groups/user-group-utils';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { ChipListInputComponent } from '@client/ui-kit/chip-list/chip-list-input.component';
import { ClosingAction } from '@client/ui-kit/dialog/closing-action';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { MentionMatch } from '@client/ui-kit/mentions/mention-match';

import { ElevatedAccess } from './elevated-access';

const DOUBT =
  "Couldn't check every group's space access. Groups can grant elevated roles in spaces and channels; continue adding these external users?";

export interface AddToGroupsData {
  readonly users: readonly User[];
}

/** Adds the people in its data to user groups. Closes with true once they are in them. */
@Component({
  selector: 'halvio-user-group-add-to-groups-dialog',
  imports: [ChipListInputComponent, DialogComponent],
  template: `
    <vyn-dialog
      [mainTitle]="title"
      [customButtonHandlers]="true"
      [primaryButtonDisabled]="!canSave()"
      [primaryButtonLoading]="action.isRunning()"
      (primaryButtonClicked)="save()"
      (secondaryButtonClicked)="action.cancel()"
    >
      <vyn-tiptap-chip-list-input
        placeholder="Search for groups"
        shouldAutoFocus
        sortBy="name"
        [searchProperties]="['name']"
        [items]="offered()"
        [toMentionMatch]="toMentionMatch"
        [fromMentionMatch]="fromMentionMatch"
        [(selectedItems)]="chosen"
        (submitChips)="save()"
      />
    </vyn-dialog>
  `,
})
export class AddToGroupsDialogComponent {
  private readonly users = inject<AddToGroupsData>(MAT_DIALOG_DATA).users;
  private readonly groups = inject(UserGroupsFacade);
  private readonly access = inject(ElevatedAccess);
  protected readonly action = new ClosingAction();
  protected readonly title = `Add ${StringUtils.count(this.users.length, 'teammate')} to groups`;

  /** The service fills all other groups. */
  protected readonly offered = computed(() =>
    this.groups.sortedGroups().filter(({ groupType }) => groupType === GroupType.Static),
  );
  protected readonly chosen = signal<readonly UserGroup[]>([]);
  protected readonly toMentionMatch = (group: UserGroup) => UserGroupUtils.userGroupToMentionMatch(group);
  protected readonly fromMentionMatch = ({ id }: MentionMatch) => this.groups.groupsMap().get(id ?? '');
  protected readonly canSave = computed(() => !this.action.isRunning() && this.chosen().length > 0);

  constructor() {
    void this.groups.loadGroups();
  }

  protected save(): void {
    if (this.canSave()) {
      const groupIds = this.chosen().map(({ id }) => id);
      void this.action.run(() => this.add(groupIds));
    }
  }

  private async add(groupIds: readonly string[]): Promise<boolean> {
    if (!(await this.access.allows(this.users, groupIds, DOUBT))) {
      return false;
    }
    await this.groups.addMembersToGroups(
      groupIds,
      this.users.map(({ id }) => id),
    );
    return true;
  }
}
