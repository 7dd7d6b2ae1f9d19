import { Component, Signal, computed, inject, input, signal } from '@angular/core';

import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { UserGroupUtils } from '@client/orgs/groups/user-group-utils';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { OrgUser } from '@client/orgs/users/org-user';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ChipListInputComponent } from '@client/ui-kit/chip-list/chip-list-input.component';
import { ClosingAction } from '@client/ui-kit/dialog/closing-action';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { MentionMatch } from '@client/ui-kit/mentions/mention-match';
import { GroupType, User, UserGroup } from '@common/protocol/people-records';

import { PlaceMembers } from '../place-members';
import { PlaceKind } from '../roles/role-rules';
import { AddableItem, MOST_GROUPS, groupItem, hasRoomFor, missingFrom, personItem } from './addable-items';

/** The channel or space to which people are added, and who can be added. */
export interface GrowingPlace {
  readonly kind: PlaceKind;
  /** Undefined once the person has lost access to the place. */
  readonly members: Signal<PlaceMembers | undefined>;
  readonly people: Signal<readonly OrgUser[]>;
  readonly groups: Signal<readonly UserGroup[]>;
  addMembers(users: readonly User[]): Promise<void>;
  addGroups(groups: readonly UserGroup[]): Promise<void>;
}

/** The dialog that adds people and groups to a channel or space in one step. Its content stands below the field. */
@Component({
  selector: 'halvio-add-members',
  imports: [ChipListInputComponent, DialogComponent],
  template: `
    <vyn-dialog
      [mainTitle]="'Add members' + (hasGroups() ? ' or groups' : '') + ' to this ' + placeName()"
      [action]="action"
      [primaryButtonDisabled]="!canSave()"
      (primaryButtonClicked)="handleSave()"
    >
      <vyn-tiptap-chip-list-input
        shouldAutoFocus
        sortBy="displayName"
        [placeholder]="hasGroups() ? 'Search for members or groups' : 'Search for members'"
        [searchProperties]="['searchedText']"
        [items]="items()"
        [toMentionMatch]="toMentionMatch()"
        [fromMentionMatch]="fromMentionMatch"
        [(selectedItems)]="selectedItems"
        (submitChips)="handleSave()"
      />
      @if (!hasRoom()) {
        <p class="error" role="alert">A {{ placeName() }} can have at most {{ mostGroups }} groups.</p>
      }
      <ng-content />
    </vyn-dialog>
  `,
  styles: `
    .error {
      margin: 8px 0 0;
      color: var(--color-text-error);
      font: var(--type-second-line);
    }
  `,
})
export class AddMembersComponent {
  readonly place = input.required<GrowingPlace>();

  private readonly users = inject(UsersFacade);
  private readonly groups = inject(UserGroupsFacade);
  private readonly orgs = inject(OrgsFacade);
  private readonly dialogs = inject(DialogService);

  protected readonly hasGroups = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableUserGroups);
  protected readonly action = new ClosingAction();
  protected readonly mostGroups = MOST_GROUPS;
  protected readonly placeName = computed(() => this.place().kind.toLowerCase());

  protected readonly items = computed((): readonly AddableItem[] => [
    ...this.place().people().map(personItem),
    ...(this.hasGroups() ? this.place().groups().map(groupItem) : []),
  ]);
  protected readonly selectedItems = signal<readonly AddableItem[]>([]);
  private readonly missing = computed(() => {
    const members = this.place().members();
    return members && missingFrom(members, this.selectedItems());
  });
  protected readonly hasRoom = computed(() => {
    const [members, missing] = [this.place().members(), this.missing()];
    return !members || !missing || hasRoomFor(members, missing.groups);
  });
  protected readonly canSave = computed(
    () => !this.action.isRunning() && !!this.missing() && this.selectedItems().length > 0 && this.hasRoom(),
  );

  protected readonly toMentionMatch = computed(() => {
    const avatars = this.users.identityAvatarMap();
    return (item: AddableItem): MentionMatch =>
      item.kind === 'user'
        ? UserGroupUtils.userToMentionMatch(item.user, avatars.get(item.id))
        : UserGroupUtils.userGroupToMentionMatch(item.group, this.connectedOrgOf(item.group));
  });
  protected readonly fromMentionMatch = ({ id }: MentionMatch): AddableItem | undefined => {
    const group = this.groups.groupsMap().get(id ?? '');
    const user = this.users.usersMap().get(id ?? '');
    return group ? groupItem(group) : user && personItem(user);
  };

  constructor() {
    if (this.hasGroups()) {
      // A toast reports a failure.
      this.groups.loadGroups().catch(() => undefined);
      this.orgs.ensureExternalConnectionsLoaded();
    }
  }

  /** Asks first if a selected group would bring people from outside the org. */
  protected handleSave(): void {
    if (!this.canSave()) {
      return;
    }
    const external = (this.missing()?.groups ?? []).filter((group) =>
      UserGroupUtils.groupHasExternalUsers(group),
    );
    if (!external.length) {
      this.submit();
      return;
    }
    void this.dialogs.confirm(
      {
        title: UserGroupUtils.externalAssignmentWarningTitle(external),
        message: UserGroupUtils.externalAssignmentWarning(
          external,
          this.place().kind === 'Channel' ? 'channel' : 'space',
        ),
        primaryButton: 'Add',
      },
      () => this.submit(),
    );
  }

  private submit(): void {
    void this.action.run(async () => {
      const { users = [], groups = [] } = this.missing() ?? {};
      if (users.length) {
        await this.place().addMembers(users);
      }
      if (groups.length) {
        await this.place().addGroups(groups);
      }
      return true;
    });
  }

  private connectedOrgOf({ groupType, name, derivedFromExternalOrgId }: UserGroup) {
    return groupType === GroupType.ConnectedOrgDerived
      ? this.orgs.resolveConnectedOrg(name, derivedFromExternalOrgId)
      : undefined;
  }
}
