import { Component, computed, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { StringUtils } from '@client/core/utils/string-utils';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { PrincipalMatches } from '@client/orgs/principals/principal-matches';
import { ChipListInputComponent } from '@client/ui-kit/chip-list/chip-list-input.component';
import { ClosingAction } from '@client/ui-kit/dialog/closing-action';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { MentionMatch } from '@client/ui-kit/mentions/mention-match';
import { GroupType, User, UserGroup } from '@common/protocol/people-records';

import { ElevatedAccess } from './elevated-access';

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
      [action]="action"
      [primaryButtonDisabled]="!canSave()"
      (primaryButtonClicked)="save()"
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

  /** The groups that admins fill. All others are filled by the service. */
  protected readonly offered = computed(() =>
    this.groups.sortedGroups().filter(({ groupType }) => groupType === GroupType.Static),
  );
  protected readonly chosen = signal<readonly UserGroup[]>([]);
  protected readonly toMentionMatch = inject(PrincipalMatches).ofGroup;
  protected readonly fromMentionMatch = ({ id }: MentionMatch) => this.groups.groupsMap().get(id ?? '');
  protected readonly canSave = computed(() => this.chosen().length > 0);

  constructor() {
    void this.groups.loadGroups();
  }

  protected save(): void {
    if (this.canSave()) {
      void this.action.run(() => this.add());
    }
  }

  private async add(): Promise<boolean> {
    const groupIds = this.chosen().map(({ id }) => id);
    const userIds = this.users.map(({ id }) => id);
    const isAllowed = await this.access.allows(this.users, groupIds, "every group's");
    if (isAllowed) {
      await this.groups.addMembersToGroups(groupIds, userIds);
    }
    return isAllowed;
  }
}
