import { Component, computed, inject, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';

import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { PermissionPrincipalsPickerComponent } from '@client/orgs/principals/permission-principals-picker.component';
import { OrgUser } from '@client/orgs/users/org-user';
import { Choice, ChoiceListComponent } from '@client/ui-kit/choice-list/choice-list.component';
import { PostingPermission, SpacePermissionGroup } from '@common/protocol/chat-enums';

type PermissionGroup = PostingPermission | SpacePermissionGroup;

/** Stands for a thread rule that is null, since the list needs a value for each choice. */
const SAME_AS_CHANNEL = 'SameAsChannel';

const SPECIFIC: readonly (PermissionGroup | null | undefined)[] = [
  'AdminsAndSpecificUsers',
  'AdminsModeratorsAndSpecificUsers',
];

/** Sets who may do one thing in a channel or space: a choice of roles and, for the last choice, people and groups by name. */
@Component({
  selector: 'halvio-group-permissions',
  imports: [ChoiceListComponent, FormsModule, PermissionPrincipalsPickerComponent],
  template: `
    <vyn-choice-list
      [label]="label()"
      [choices]="choices()"
      [disabled]="!canEdit()"
      [ngModel]="shown()"
      (ngModelChange)="choose($event)"
    />
    @if (isSpecific()) {
      <halvio-permission-principals-picker
        [users]="allowedUsers()"
        [canEdit]="canEdit()"
        [(selectedUserIds)]="selectedUserIds"
        [(selectedUserGroupIds)]="selectedUserGroupIds"
      />
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 8px;
    }

    // Aligned with the text of the choice above it.
    halvio-permission-principals-picker {
      margin-left: 24px;
    }
  `,
})
export class GroupPermissionsComponent<Group extends PermissionGroup> {
  readonly label = input.required<string>();
  readonly allowedUsers = input.required<readonly OrgUser[]>();
  readonly mode = input.required<'Channel' | 'Thread' | 'Space'>();
  readonly canEdit = input.required<boolean>();
  /** In the mode `Thread`, null means that threads follow the rule of their channel. */
  readonly selectedOption = model.required<Group | null | undefined>();
  readonly selectedUserIds = model.required<readonly string[]>();
  readonly selectedUserGroupIds = model<readonly string[]>([]);

  private readonly hasConnectedUsers = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableConnectedHalvio);

  protected readonly choices = computed((): readonly Choice<string>[] => {
    const everyone = [
      { label: 'Everyone', value: 'Everyone' },
      {
        label: `Everyone, except for guests${this.hasConnectedUsers() ? ' and connected users' : ''}`,
        value: 'EveryoneExceptGuests',
      },
    ];
    if (this.mode() === 'Space') {
      return [
        ...everyone,
        { label: 'Just Owners and Admins', value: 'Admins' },
        { label: 'Owners, Admins, and specific users', value: 'AdminsAndSpecificUsers' },
      ];
    }
    return [
      ...(this.mode() === 'Thread' ? [{ label: 'Same as channel', value: SAME_AS_CHANNEL }] : []),
      ...everyone,
      { label: 'Just Owners, Admins, and Moderators', value: 'AdminsAndModerators' },
      {
        label: 'Owners, Admins, Moderators, and specific users',
        value: 'AdminsModeratorsAndSpecificUsers',
      },
    ];
  });
  protected readonly shown = computed(() => [this.selectedOption() ?? SAME_AS_CHANNEL]);
  protected readonly isSpecific = computed(() => SPECIFIC.includes(this.selectedOption()));

  protected choose([chosen]: readonly string[]): void {
    this.selectedOption.set(chosen === SAME_AS_CHANNEL ? null : (chosen as Group));
    if (!this.isSpecific()) {
      this.selectedUserIds.set([]);
      this.selectedUserGroupIds.set([]);
    }
  }
}
