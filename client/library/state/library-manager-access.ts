/*
 * Decides from signals whether the current user may manage the library: the feature flag must be
 * on, and the user must be an owner or admin, or be picked in the organisation's settings.
 */
import { Service, computed, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { CurrentUserGroupsFacade } from '@client/orgs/groups/current-user-groups.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { isChosen } from '@common/people/is-chosen';

/**
 * Whether the person may save files from chats into the library. The panel follows its listings instead, which come
 * with the service's own answer.
 */
@Service()
export class LibraryManagerAccess {
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);
  private readonly users = inject(UsersFacade);
  private readonly groups = inject(CurrentUserGroupsFacade);
  private readonly isOn = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableFileLibrary);

  readonly canManage = computed(
    () => this.isOn() && (this.auth.currentUserIsOwnerOrAdmin() || this.isChosen()),
  );

  /**
   * False while the settings or the user are not loaded yet, so the right appears late rather than
   * too early.
   */
  private readonly isChosen = computed(() => {
    const [settings, user] = [this.orgs.fileLibraryManagerSettings(), this.users.currentUser()];
    const choice = settings && {
      groups: settings.fileLibraryManagerGroups,
      userIds: settings.fileLibraryManagerUserIds,
      userGroupIds: settings.fileLibraryManagerUserGroupIds,
    };
    // Spread after the user, so these override the user's own roles. Owners and admins are already
    // admitted by `canManage`, which leaves this check to the configured groups and users.
    const roles = { isOwner: false, isAdmin: false };
    return !!choice && !!user && isChosen(choice, { ...user, ...roles, groupIds: this.groups.groupIds() });
  });
}
