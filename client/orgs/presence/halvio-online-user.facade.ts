import { Service, Signal, computed, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BaseFacade } from '@client/core/facade/base-facade';
import { Commands } from '@client/core/facade/commands';
import { LoggerService } from '@client/core/logging/logger.service';
import { ServerEvents } from '@client/core/socket/server-events';
import { isSameList } from '@client/core/utils/is-same-list';
import { UserPresence } from '@common/protocol/people-records';
import { PeopleSocketMessage } from '@common/protocol/people-socket-events';

import { UsersFacade } from '../users/users.facade';
import { PresenceApi } from './presence-api';
import {
  OnlineStatus,
  PresenceState,
  idsIn,
  initialPresenceState,
  statusOf,
  withPresenceMessage,
  withPresences,
} from './presence-state';

/** Knows who of the org is online, and who doesn't want to be disturbed. */
@Service()
export class HalvioOnlineUserFacade extends BaseFacade<PresenceState> {
  private readonly api = inject(PresenceApi);
  private readonly auth = inject(AuthFacade);
  private readonly users = inject(UsersFacade);
  private readonly commands = new Commands(this.generation);
  private readonly logger = inject(LoggerService);

  readonly state = this.initState(initialPresenceState);

  private readonly userIds = computed(() => this.users.users().map(({ id }) => id), { equal: isSameList });
  /** The presence of everybody in the users store. */
  readonly onlineStatus = computed((): ReadonlyMap<string, OnlineStatus> => {
    const state = this.state();
    return new Map(this.userIds().map((id) => [id, statusOf(state, id)]));
  });

  private readonly presences = this.loader<string, readonly UserPresence[]>({
    read: (userIds) => this.api.getUserPresencesByIds(userIds),
    write: (presences, userIds) => {
      const asked = new Set(userIds);
      const news = presences.filter(({ userId }) => asked.has(userId));
      patchState(this.state, (state) => withPresences(state, news));
    },
    failure: 'There was an error getting user presence.',
    isShown: () => true,
    collectMs: 150,
  });

  constructor() {
    super();
    const follow = (event: PeopleSocketMessage) => this.follow(event);
    inject(ServerEvents).on({
      OrgInternalChatOnlineUsersUpdated: follow,
      InternalUserPresenceChanged: follow,
      DoNotDisturbStarted: follow,
      DoNotDisturbEnded: follow,
    });
    this.on('FirstSocketConnected', () => this.initData());
    this.initData();
  }

  /** Reads the known presences again. The dots stay as they are until the answer comes. */
  override initData(): void {
    const userId = this.auth.currentUserId();
    this.logger.debug(`[HalvioOnlineUserFacade] Initializing user presence data, currentUserId: ${userId}`);
    this.presences.distrust();
    if (userId) {
      this.loadUserPresences([userId]);
    }
  }

  isOnline(userId: string): Signal<boolean> {
    return computed(() => this.onlineStatus().get(userId)?.isOnline ?? false);
  }

  isSnoozed(userId: string): Signal<boolean> {
    return computed(() => this.onlineStatus().get(userId)?.isSnoozed ?? false);
  }

  /** Starts loading presences. Known ones are read again only if `force` is true. */
  loadUserPresences(userIds: readonly string[], force = false): void {
    if (userIds.length) {
      void (force ? this.presences.refresh(...userIds) : this.presences.load(...userIds));
    }
  }

  /** Changes whether the person counts as away. The dot changes with the socket message that follows. */
  async setManualPresence(userId: string, online: boolean): Promise<void> {
    await this.commands.run({
      send: () => this.api.setManualPresence(online, userId),
      failure: 'There was an error setting user presence.',
    });
  }

  private follow(event: PeopleSocketMessage): void {
    const userIds = idsIn(event);
    if (userIds.length) {
      patchState(this.state, (state) => withPresenceMessage(state, event));
      this.presences.changed(...userIds);
    }
  }
}
