import { Service, computed, effect, inject, untracked } from '@angular/core';

import { UserApi } from '@client/core/api/user-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { BaseFacade } from '@client/core/facade/base-facade';
import { Feedback } from '@client/core/feedback/feedback';
import { LoggerService } from '@client/core/logging/logger.service';
import { UserStatus, UserType } from '@client/core/records/people-records';
import { PeopleMessage, PeopleSocketMessage } from '@client/core/records/people-socket-events';

import '../account-settings-events';
import { OrgsFacade } from '../org/orgs.facade';
import { PersonSettingsFacade } from '../person-settings/person-settings.facade';
import { identityAvatars } from './identity-avatars';
import { UserDirectory } from './user-directory';
import { UserRecords, UsersState, initialUsersState } from './user-records';
import { LoadUsersOptions, UserSearch } from './user-search';
import { statusIn, userUpdateIn, withUserUpdate } from './user-updates';

/** The people of the current org. Whoever shows a person reads them here and asks for the ids that are missing. */
@Service()
export class UsersFacade extends BaseFacade<UsersState> {
  private readonly api = inject(UserApi);
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);
  private readonly namePreference = inject(PersonSettingsFacade).nameDisplayPreference;

  readonly state = this.initState(initialUsersState);
  private readonly records = new UserRecords(this.state, this.namePreference);
  private readonly search = new UserSearch(this.records, this.generation);
  private readonly directory = new UserDirectory(this.records, this.generation);

  readonly users = this.state.users.entities;
  readonly usersMap = this.state.users.entityMap;
  readonly loadedAllUsers = this.state.loadedAllUsers;
  readonly loadingAllUsers = computed(() => this.state.users.isLoading() && !this.loadedAllUsers());
  /** Somebody who isn't in here is still loading; somebody who is, and has no record, is deleted. */
  readonly attemptedUserIdsMap = this.state.attemptedUserIds;

  readonly currentUser = computed(() => this.usersMap().get(this.auth.currentUserId() ?? ''));
  readonly internalUsers = computed(() =>
    this.users().filter(({ userType }) => userType === UserType.Internal),
  );
  readonly userNameMap = computed(
    () => new Map(this.users().flatMap(({ id, displayName }) => (displayName ? [[id, displayName]] : []))),
  );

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

  /** Everybody of the org. */
  readonly loadAllUsers = this.directory.load;

  constructor() {
    super();
    this.on('MessageReceived', (message) => void this.handleSocketEvent(message as PeopleSocketMessage));
    this.on('LoadUsersByIds', (userIds) => this.loadUsersByIds(userIds));
    this.initData();
    effect(() => {
      this.namePreference();
      untracked(() => this.recalculateAllDisplayNames());
    });
  }

  override initData(force = false): void {
    this.logger.debug('[UsersFacade] Init called, force: ', force);
    const userId = this.auth.currentUserId();
    if (userId) {
      this.loadUsersByIds([userId]);
    }
    if (force) {
      this.directory.expectChanges();
    }
  }

  override handleOffline(): void {
    this.logger.debug('[UsersFacade] Handling offline state');
  }

  /** Everybody stays on the screen until the service says who has changed. */
  override handleOnline(): void {
    this.logger.debug('[UsersFacade] Handling online state');
    this.directory.expectChanges();
    this.search.askAgain();
    void this.refresh();
  }

  override reset(): void {
    this.search.forget();
    this.directory.forget();
    super.reset();
  }

  /** Returns at once. Ids that are known, on their way or known to be gone are passed over. */
  loadUsersByIds(userIds: readonly string[], options?: LoadUsersOptions): void {
    this.search.request(userIds, options);
  }

  async reloadCurrentUser(): Promise<void> {
    const userId = this.auth.currentUserId();
    if (userId) {
      await this.read(userId);
    }
  }

  recalculateAllDisplayNames(): void {
    this.records.decorateAll();
  }

  async handleSocketEvent(message: PeopleSocketMessage): Promise<void> {
    switch (message.type) {
      case 'UserUpdated':
        this.serviceBus.publish('UserUpdated', userUpdateIn(message));
        return this.records.change(message.userId, (user) => withUserUpdate(user, message));
      case 'UserRolesUpdated':
        return this.onRolesUpdated(message.userId);
      case 'UserDeleted':
        return this.onDeleted(message);
      case 'UserAdded':
        if (this.isMeElsewhere(message)) {
          this.serviceBus.publish('AddOrg', message.orgId);
        }
        return;
      case 'UsersAdded':
        // Somebody who comes back had read as deleted.
        this.records.forgetAttempts(message.userIds);
        return this.loadUsersByIds(message.userIds, { retryMissing: true });
      case 'UserStatusUpdated':
        return this.showStatus(message.userId, statusIn(message));
      case 'UserStatusRemoved':
        return this.showStatus(message.userId, undefined);
      case 'UserIsInCallUpdated':
        return this.records.change(message.userId, (user) => ({ ...user, isInCall: message.isInCall }));
    }
  }

  private async refresh(): Promise<void> {
    const belongs = this.generation.ofRead();
    const known = [...this.usersMap().values()];
    const goneIds = [...this.attemptedUserIdsMap()].filter((id) => !this.usersMap().has(id));
    if (this.directory.isWanted) {
      // Its toast tells.
      await this.loadAllUsers(true).catch(() => undefined);
    }
    if (belongs()) {
      // Records that the full list has brought are new objects.
      const untouched = known.filter((user) => this.usersMap().get(user.id) === user);
      await this.search.refresh([...untouched.map(({ id }) => id), ...goneIds]);
    }
  }

  private async read(userId: string): Promise<void> {
    const belongs = this.generation.ofCommand();
    const user = await this.api.getUser(userId);
    if (belongs()) {
      this.records.merge([user]);
    }
  }

  private async onRolesUpdated(userId: string): Promise<void> {
    const belongs = this.generation.ofCommand();
    // Beside the record: what the person may do is right even where the record can't be read.
    const rights = userId === this.auth.currentUserId() ? this.auth.handleRoleUpdate() : undefined;
    try {
      await this.read(userId);
    } catch (error) {
      if (belongs()) {
        this.feedback.showError('Failed to retrieve user after role update', error);
      }
    }
    await rights;
  }

  private async onDeleted(message: PeopleMessage<'UserDeleted'>): Promise<void> {
    this.records.remove([message.userId]);
    if (message.userId === this.auth.currentUserId()) {
      await this.auth.logout();
    } else if (this.isMeElsewhere(message)) {
      this.serviceBus.publish('RemoveOrg', message.orgId);
    }
  }

  /** The same person has a user in each of their orgs. */
  private isMeElsewhere({ email, orgId }: { readonly email?: string; readonly orgId: string }): boolean {
    return (
      email !== undefined && email === this.auth.currentUserEmail() && orgId !== this.auth.currentOrgId()
    );
  }

  private async showStatus(userId: string, currentStatus: UserStatus | undefined): Promise<void> {
    if (userId === this.auth.currentUserId()) {
      await this.auth.initUserStatuses();
    }
    this.records.change(userId, (user) => ({ ...user, currentStatus }));
  }
}
