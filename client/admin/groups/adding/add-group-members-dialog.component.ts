import { Component, computed, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { PrincipalMatches } from '@client/orgs/principals/principal-matches';
import { OrgUser } from '@client/orgs/users/org-user';
import { PERSON_FIELDS } from '@client/orgs/users/person-fields';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ChipListInputComponent } from '@client/ui-kit/chip-list/chip-list-input.component';
import { ClosingAction } from '@client/ui-kit/dialog/closing-action';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { MentionMatch } from '@client/ui-kit/mentions/mention-match';

import { ElevatedAccess } from './elevated-access';

/** Adds teammates to one user group. */
@Component({
  selector: 'halvio-user-group-add-members-dialog',
  imports: [ChipListInputComponent, DialogComponent],
  template: `
    <vyn-dialog
      mainTitle="Add members to this group"
      [action]="action"
      [primaryButtonDisabled]="!canSave()"
      (primaryButtonClicked)="save()"
    >
      <vyn-tiptap-chip-list-input
        placeholder="Search for teammates"
        shouldAutoFocus
        sortBy="displayName"
        [searchProperties]="searchedFields"
        [items]="people()"
        [toMentionMatch]="toMentionMatch"
        [fromMentionMatch]="fromMentionMatch"
        [(selectedItems)]="chosen"
        (submitChips)="save()"
      />
    </vyn-dialog>
  `,
})
export class AddGroupMembersDialogComponent {
  private readonly groupId = inject<{ readonly groupId: string }>(MAT_DIALOG_DATA).groupId;
  private readonly groups = inject(UserGroupsFacade);
  private readonly users = inject(UsersFacade);
  private readonly access = inject(ElevatedAccess);
  protected readonly action = new ClosingAction();
  protected readonly searchedFields = PERSON_FIELDS;

  private readonly members = computed(() => this.groups.groupMembershipsMap().get(this.groupId)?.memberships);
  protected readonly people = computed(() => {
    const memberIds = new Set(this.members()?.map(({ userId }) => userId));
    return this.users.internalUsers().filter(({ id }) => !memberIds.has(id));
  });
  protected readonly chosen = signal<readonly OrgUser[]>([]);
  protected readonly toMentionMatch = inject(PrincipalMatches).ofUser;
  protected readonly fromMentionMatch = ({ id }: MentionMatch) => this.users.usersMap().get(id ?? '');

  /** Whether people can be added. That has to wait until it is known who is a member. */
  protected readonly canSave = computed(() => this.chosen().length > 0 && this.members() !== undefined);

  constructor() {
    void this.users.loadAllUsers();
    void this.groups.loadGroupMemberships(this.groupId);
  }

  protected save(): void {
    if (this.canSave()) {
      void this.action.run(() => this.add());
    }
  }

  private async add(): Promise<boolean> {
    const people = this.chosen();
    const userIds = people.map(({ id }) => id);
    const isAllowed = await this.access.allows(people, [this.groupId], "this group's");
    if (isAllowed) {
      await this.groups.addMembers(this.groupId, userIds);
    }
    return isAllowed;
  }
}
