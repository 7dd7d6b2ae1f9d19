import { Component, Signal, computed, inject, input, signal } from '@angular/core';

import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { UserGroupUtils } from '@client/orgs/groups/user-group-utils';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { Principal, groupPrincipal, userPrincipal } from '@client/orgs/principals/principal';
import { PrincipalMatches } from '@client/orgs/principals/principal-matches';
import { OrgUser } from '@client/orgs/users/org-user';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ChipListInputComponent } from '@client/ui-kit/chip-list/chip-list-input.component';
import { ClosingAction } from '@client/ui-kit/dialog/closing-action';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { MentionMatch } from '@client/ui-kit/mentions/mention-match';
import { User, UserGroup, UserType } from '@common/protocol/people-records';

import { PlaceMembers } from '../place-members';
import { PlaceKind } from '../roles/role-rules';
import { MOST_GROUPS, hasRoomFor, missingFrom } from './missing-members';

/** The channel or space to which people are added, and who can be added. */
export interface GrowingPlace {
  readonly kind: PlaceKind;
  readonly id: string;
  /** Undefined once the person has lost access to the place. */
  readonly members: Signal<PlaceMembers | undefined>;
  /** Those who can be there. The dialog leaves out who is there already. */
  readonly people: Signal<readonly OrgUser[]>;
  readonly groups: Signal<readonly UserGroup[]>;
  readonly addMembers: (placeId: string, users: readonly User[]) => Promise<void>;
  readonly addGroups: (placeId: string, groups: readonly UserGroup[]) => Promise<void>;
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
        [toMentionMatch]="toMentionMatch"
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
  private readonly dialogs = inject(DialogService);

  protected readonly hasGroups = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableUserGroups);
  protected readonly action = new ClosingAction();
  protected readonly mostGroups = MOST_GROUPS;
  protected readonly placeName = computed(() => this.place().kind.toLowerCase());

  private readonly members = computed(() => this.place().members());
  protected readonly items = computed((): readonly Principal[] => {
    const people = this.place()
      .people()
      .filter(({ userType }) => userType === UserType.Internal || userType === UserType.IntegrationBot);
    const groups = this.hasGroups() ? this.place().groups() : [];
    return missingFrom(this.members(), [...people.map(userPrincipal), ...groups.map(groupPrincipal)]);
  });
  protected readonly selectedItems = signal<readonly Principal[]>([]);
  /** Those to add. A former attempt may have added some of the selected before it failed. */
  private readonly missing = computed(() => {
    const missing = missingFrom(this.members(), this.selectedItems());
    return {
      users: missing.flatMap((item) => (item.kind === 'User' ? item.user : [])),
      groups: missing.flatMap((item) => (item.kind === 'Group' ? item.group : [])),
    };
  });
  protected readonly hasRoom = computed(() => hasRoomFor(this.members(), this.missing().groups));
  protected readonly canSave = computed(
    () => !this.action.isRunning() && !!this.members() && this.selectedItems().length > 0 && this.hasRoom(),
  );

  protected readonly toMentionMatch = inject(PrincipalMatches).of;
  protected readonly fromMentionMatch = ({ id }: MentionMatch): Principal | undefined => {
    const group = this.groups.groupsMap().get(id ?? '');
    const user = this.users.usersMap().get(id ?? '');
    return group ? groupPrincipal(group) : user && userPrincipal(user);
  };

  constructor() {
    if (this.hasGroups()) {
      // A toast reports a failure.
      this.groups.loadGroups().catch(() => undefined);
      inject(OrgsFacade).ensureExternalConnectionsLoaded();
    }
  }

  /** Asks first if a selected group would bring people from outside the org. */
  protected handleSave(): void {
    if (!this.canSave()) {
      return;
    }
    const external = this.missing().groups.filter((group) => UserGroupUtils.groupHasExternalUsers(group));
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
      const { users, groups } = this.missing();
      const place = this.place();
      if (users.length) {
        await place.addMembers(place.id, users);
      }
      if (groups.length) {
        await place.addGroups(place.id, groups);
      }
      return true;
    });
  }
}
