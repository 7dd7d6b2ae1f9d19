/*
 * Keeps the records of the current org's people and offers them as signals. Ids to load go to the
 * reader, whose answers land in the records, and socket messages change the same records directly.
 * The computed maps follow from there, so nobody has to refresh them. Messages that concern other
 * parts of the client, such as a changed profile or joining another org, are passed on over the
 * service bus.
 */
import { Service, computed, effect, inject, untracked } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BaseFacade } from '@client/core/facade/base-facade';
import { Feedback } from '@client/core/feedback/feedback';
import { LoggerService } from '@client/core/logging/logger.service';
import { ServerEvents } from '@client/core/socket/server-events';
import { UserStatus, UserType } from '@common/protocol/people-records';
import { PeopleMessage } from '@common/protocol/people-socket-events';
import { ServerEvent } from '@common/protocol/server-event';

import '../account-settings-events';
import { OrgsFacade } from '../org/orgs.facade';
import { PersonSettingsFacade } from '../person-settings/person-settings.facade';
import { identityAvatars } from './identity-avatars';
import { UserProfiles } from './user-profiles';
import { UserReader } from './user-reader';
import { UserRecords, UsersState, initialUsersState } from './user-records';
import { statusIn, userUpdateIn, withUserUpdate } from './user-updates';

/** The people of the current org. Whoever shows a person reads them here and asks for the ids that are missing. */
@Service()
export class UsersFacade extends BaseFacade<UsersState> {
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);
  private readonly logger = inject(LoggerService);
  private readonly feedback = inject(Feedback);
  private readonly namePreference = inject(PersonSettingsFacade).nameDisplayPreference;

  /**
   * The order of these fields matters: the records need the state, the reader needs the records,
   * and the profiles further down need both.
   */
  readonly state = this.initState(initialUsersState);
  /** The state behind the commands that change people. */
  readonly records = new UserRecords(this.state, this.namePreference);
  private readonly reader = new UserReader(this.records, this.generation);

  readonly users = this.state.users.entities;
  readonly usersMap = this.state.users.entityMap;
  readonly loadedAllUsers = this.state.loadedAllUsers;
  /**
   * Reloading a list that is already complete shows neither as loading nor, in the next signal, as
   * failed, because the people on screen remain usable.
   */
  readonly loadingAllUsers = computed(() => this.reader.isLoadingAll() && !this.loadedAllUsers());
  readonly failedToLoadAllUsers = computed(() => this.reader.hasFailedToLoadAll() && !this.loadedAllUsers());
  /**
   * The ids that have been asked for. Somebody who isn't among them is still being loaded; somebody who is but has no
   * record is deleted.
   */
  readonly attemptedUserIdsMap = this.state.attemptedUserIds;

  /**
   * Undefined until the signed-in person's own record has arrived.
   */
  readonly currentUser = computed(() => this.usersMap().get(this.auth.currentUserId() ?? ''));
  readonly internalUsers = computed(() =>
    this.users().filter(({ userType }) => userType === UserType.Internal),
  );
  /**
   * People without a display name are left out, so looking them up gives undefined and not an
   * empty name.
   */
  readonly userNameMap = computed(
    () => new Map(this.users().flatMap(({ id, displayName }) => (displayName ? [[id, displayName]] : []))),
  );

  /**
   * If two integrations shared a bot user, the later one would win here, and the inverse map below
   * would then lack the earlier one.
   */
  readonly botIntegrationByUserId = computed(
    () =>
      new Map(
        this.orgs.integrations().flatMap((app) => (app.botUser ? [[app.botUser.userId, app] as const] : [])),
      ),
  );
  readonly botUserIdByIntegrationId = computed(
    () => new Map([...this.botIntegrationByUserId()].map(([userId, { id }]) => [id, userId])),
  );
  readonly identityAvatarMap = identityAvatars(this.users, this.botIntegrationByUserId);

  private readonly profiles = new UserProfiles(this.records, this.reader, this.generation);
  /**
   * These functions are taken off their object, so they must work without it as their 'this'. The
   * same goes for loadAllUsers.
   */
  readonly updateUser = this.profiles.update;
  readonly updatePassword = this.profiles.updatePassword;
  readonly uploadUserAvatar = this.profiles.uploadAvatar;
  readonly removeUserAvatar = this.profiles.removeAvatar;

  /** Loads everybody in the org. */
  readonly loadAllUsers = this.reader.loadAll;

  constructor() {
    super();
    inject(ServerEvents).onEach((event) => this.handleSocketEvent(event));
    this.on('LoadUsersByIds', (userIds) => this.loadUsersByIds(userIds));
    // Can't happen any earlier: the fields that it uses are set only after super() has returned.
    this.initData();
    // Runs once at the start and again whenever the name preference changes. Without untracked,
    // the records read while recalculating would become dependencies too, and each change of a
    // person would trigger it again.
    effect(() => {
      this.namePreference();
      untracked(() => this.recalculateAllDisplayNames());
    });
  }

  override initData(): void {
    this.logger.debug('[UsersFacade] Initializing');
    const userId = this.auth.currentUserId();
    if (userId) {
      this.loadUsersByIds([userId]);
    }
  }

  /** Starts loading people. Ids that are known, being loaded or known to be deleted are skipped. */
  loadUsersByIds(userIds: readonly string[]): void {
    void this.reader.load(userIds);
  }

  async reloadCurrentUser(): Promise<void> {
    const userId = this.auth.currentUserId();
    if (userId) {
      // Goes past loadUsersByIds, which would skip the id because it is known.
      await this.reloadUser(userId);
    }
  }

  reloadUser(userId: string): Promise<void> {
    return this.reader.refresh(userId);
  }

  recalculateAllDisplayNames(): void {
    this.records.decorateAll();
  }

  /**
   * Messages of other types are ignored. As the method is async, an error in any branch becomes a
   * rejected promise and isn't thrown at the sender of the event.
   */
  async handleSocketEvent(message: ServerEvent): Promise<void> {
    switch (message.type) {
      case 'UserUpdated':
        // Published whether or not there is a record here, since copies may exist without one.
        this.serviceBus.publish('UserUpdated', userUpdateIn(message));
        return this.records.change(message.userId, (user) => withUserUpdate(user, message));
      case 'UserRolesUpdated':
        return this.onRolesUpdated(message.userId);
      case 'UserDeleted':
        return this.onDeleted(message);
      case 'UserAdded':
        // Only joining another org matters here. People who are new in this one come with
        // 'UsersAdded'.
        if (this.isMeElsewhere(message)) {
          this.serviceBus.publish('AddOrg', message.orgId);
        }
        return;
      case 'UsersAdded':
        // Somebody who returns to the org was shown as deleted until now.
        this.records.forgetAttempts(message.userIds);
        return this.reader.loadNewcomers(message.userIds);
      case 'UserStatusUpdated':
        return this.showStatus(message.userId, statusIn(message));
      case 'UserStatusRemoved':
        return this.showStatus(message.userId, undefined);
      case 'UserIsInCallUpdated':
        return this.records.change(message.userId, (user) => ({ ...user, isInCall: message.isInCall }));
    }
  }

  /** Reads the person's roles again. Their permissions are updated even if that fails. */
  private async onRolesUpdated(userId: string): Promise<void> {
    const isMe = userId === this.auth.currentUserId();
    await Promise.all([isMe && this.auth.handleRoleUpdate(), this.reader.refreshRoles(userId)]);
  }

  private async onDeleted(message: PeopleMessage<'UserDeleted'>): Promise<void> {
    // Recorded like a search that asked for this id and found nobody: the record goes, the id
    // stays attempted, and the person reads as deleted.
    this.records.answer([], [message.userId]);
    if (message.userId === this.auth.currentUserId()) {
      // Losing the primary org ends the session. Losing any other org ends only the visit there.
      if (this.auth.currentOrgId() === this.auth.primaryOrgId()) {
        // The name has to be read before leaveOrg, as the current org can't be relied on
        // afterwards.
        const orgName = this.orgs.currentOrg()?.name ?? 'this organization';
        this.auth.leaveOrg();
        this.feedback.alert(`You are no longer a member of ${orgName}.`, 'Logged Out');
      } else {
        this.serviceBus.publish('VisitEnded');
      }
    } else if (this.isMeElsewhere(message)) {
      this.serviceBus.publish('RemoveOrg', message.orgId);
    }
  }

  /** Whether a message is about the signed-in person in another org, where they have another user. */
  private isMeElsewhere({ email, orgId }: { readonly email?: string; readonly orgId: string }): boolean {
    // Many messages may come without an email. The first check keeps a missing one from matching a
    // signed-in person whose address isn't known either.
    return (
      email !== undefined && email === this.auth.currentUserEmail() && orgId !== this.auth.currentOrgId()
    );
  }

  private async showStatus(userId: string, currentStatus: UserStatus | undefined): Promise<void> {
    if (userId === this.auth.currentUserId()) {
      // One's own statuses are read first, so the record changes only after that has succeeded.
      // For others it changes at once.
      await this.auth.initUserStatuses();
    }
    this.records.change(userId, (user) => ({ ...user, currentStatus }));
  }
}
