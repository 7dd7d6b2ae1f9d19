/*
 * Lists the groups of the org, shows the members of the one that is open, offers the other orgs
 * and switches two personal settings. The constructor starts the loading of orgs and groups.
 * Opening a group only sets its id: an effect then loads the memberships, and the computed signals
 * join them with the loaded users. Changes to settings all go through one private method, and a
 * bus event tells the page whom a message was meant for.
 */
import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { CurrentUserGroupsFacade } from '@client/orgs/groups/current-user-groups.facade';
import { UserGroupUtils } from '@client/orgs/groups/user-group-utils';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { PersonSettingsFacade } from '@client/orgs/person-settings/person-settings.facade';
import { PrincipalMatches } from '@client/orgs/principals/principal-matches';
import { UserGroupDetailsFlyoutComponent } from '@client/orgs/user-card/user-group-details-flyout.component';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { UserGroup } from '@common/protocol/people-records';

import { AuthorComponent } from './author.component';

/** The groups of the org with their people, the orgs to switch to, and two of the person's settings. */
@Component({
  selector: 'gallery-directory',
  imports: [AuthorComponent, ButtonComponent, UserGroupDetailsFlyoutComponent],
  templateUrl: './directory.page.html',
  styleUrl: './directory.page.scss',
})
export class DirectoryPage {
  private readonly auth = inject(AuthFacade);
  private readonly groups = inject(UserGroupsFacade);
  private readonly ownGroups = inject(CurrentUserGroupsFacade);
  private readonly users = inject(UsersFacade);
  protected readonly orgs = inject(OrgsFacade);
  protected readonly settings = inject(PersonSettingsFacade);

  protected readonly list = this.groups.sortedGroups;
  protected readonly currentOrg = this.orgs.currentOrg;
  /**
   * Leaves out the org the person is signed in to, and follows both the list and the current id.
   */
  protected readonly otherOrgs = computed(() =>
    this.orgs.orgs().filter(({ id }) => id !== this.auth.currentOrgId()),
  );
  /**
   * The single source for the open group: its record, its member ids and its people derive from
   * this id, and undefined means none is open.
   */
  protected readonly openGroupId = signal<string | undefined>(undefined);
  protected readonly openGroup = computed(() => this.groups.groupsMap().get(this.openGroupId() ?? ''));
  /**
   * Gives an empty list until the memberships of the open group have arrived, so readers needn't
   * handle undefined.
   */
  protected readonly memberIds = computed(
    () =>
      this.groups
        .groupMembershipsMap()
        .get(this.openGroupId() ?? '')
        ?.memberships.map(({ userId }) => userId) ?? [],
  );
  /**
   * Ids whose user isn't loaded are dropped, because flatMap flattens the empty array away. With
   * three ids and two of them in the map this gives two people, so it can be shorter than the list
   * of ids.
   */
  protected readonly members = computed(() =>
    this.memberIds().flatMap((id) => this.users.usersMap().get(id) ?? []),
  );
  protected readonly match = inject(PrincipalMatches).ofGroup;
  protected readonly messaged = signal('');

  constructor() {
    void this.orgs.initializeRightNavData();
    void this.groups.loadGroups();
    // Runs once at the start, when no group is open and nothing is loaded, and again each time
    // another group is opened.
    effect(() => {
      const groupId = this.openGroupId();
      // Keeps signals that the facade reads out of the effect's dependencies, so that only a
      // change of the open group starts a load.
      untracked(() => groupId && void this.groups.loadGroupMemberships(groupId));
    });
    // This has to stay in the constructor: both inject and takeUntilDestroyed without an argument
    // need an injection context. The latter ends the subscription together with the page.
    inject(ServiceBus)
      .on('SendDM')
      .pipe(takeUntilDestroyed())
      .subscribe((userId) => this.messaged.set(this.users.userNameMap().get(userId) ?? ''));
  }

  protected isMine({ id }: UserGroup): boolean {
    return this.ownGroups.groupIds().has(id);
  }

  protected tooltip({ groupType }: UserGroup): string {
    return UserGroupUtils.systemGroupTooltip(groupType);
  }

  /**
   * Any preference other than "Nickname", an unset one included, switches to "Nickname"; only
   * "Nickname" itself switches to "FullName".
   */
  protected toggleNicknames(): void {
    const nameDisplayPreference =
      this.settings.nameDisplayPreference() === 'Nickname' ? 'FullName' : 'Nickname';
    this.save({ nameDisplayPreference });
  }

  protected toggleCalm(): void {
    this.save({ enableReducedMotion: !this.settings.enableReducedMotion() });
  }

  /**
   * The type of the changes is taken from the facade's method, so it follows that signature.
   * Callers get no promise back and can't wait for the save.
   */
  private save(changes: Parameters<PersonSettingsFacade['updatePersonSettings']>[0]): void {
    // The store reports failures by a toast.
    this.settings.updatePersonSettings(changes, 'Settings saved').catch(() => undefined);
  }
}
