import { Service, Signal, computed, inject, untracked } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BaseFacade } from '@client/core/facade/base-facade';
import { Retries } from '@client/core/facade/retries';
import { Feedback } from '@client/core/feedback/feedback';
import { LoggerService } from '@client/core/logging/logger.service';
import { PeopleSocketMessage } from '@client/core/records/people-socket-events';

import { UsersFacade } from '../users/users.facade';
import { PresenceApi } from './presence-api';
import {
  OnlineStatus,
  PresenceState,
  initialPresenceState,
  statusOf,
  withMarked,
  withPresenceMessage,
  withPresences,
} from './presence-state';

/** Parts of a screen ask one after another; their people come with one request. */
const COLLECT_MS = 150;

/** Who of the org is online, and who doesn't want to be disturbed. */
@Service()
export class HalvioOnlineUserFacade extends BaseFacade<PresenceState> {
  private readonly api = inject(PresenceApi);
  private readonly auth = inject(AuthFacade);
  private readonly users = inject(UsersFacade);
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);

  readonly state = this.initState(initialPresenceState);

  /** Of everybody in the users store. */
  readonly onlineStatus = computed((): ReadonlyMap<string, OnlineStatus> => {
    const state = this.state();
    return new Map(this.users.users().map(({ id }) => [id, statusOf(state, id)]));
  });

  /** What the next request asks for, and whether known presences are asked for again. */
  private wantedIds = new Set<string>();
  private isForced = false;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    super();
    this.on('MessageReceived', (message) => this.handleSocketEvent(message as PeopleSocketMessage));
    this.on('FirstSocketConnected', () => this.initData());
    this.initData();
  }

  /** Reads again what is known: dots stay as they are until the answer comes. */
  override initData(): void {
    const userId = this.auth.currentUserId();
    const knownIds = [...this.state.retrievedStatusUserIds()];
    this.logger.debug(
      `[HalvioOnlineUserFacade] Initializing user presence data, currentUserId: ${userId}, ` +
        `cachedUserPresences: ${knownIds.join(', ')}`,
    );
    if (userId) {
      this.loadUserPresences([userId, ...knownIds], true);
    }
  }

  override handleOffline(): void {
    this.logger.debug('[HalvioOnlineUserFacade] Handling offline state');
  }

  override handleOnline(): void {
    this.logger.debug('[HalvioOnlineUserFacade] Handling online state');
    this.initData();
  }

  override reset(): void {
    clearTimeout(this.timer);
    this.wantedIds.clear();
    this.isForced = false;
    super.reset();
  }

  isOnline(userId: string): Signal<boolean> {
    return computed(() => this.onlineStatus().get(userId)?.isOnline ?? false);
  }

  isSnoozed(userId: string): Signal<boolean> {
    return computed(() => this.onlineStatus().get(userId)?.isSnoozed ?? false);
  }

  /** Returns at once. Known presences are asked for again only when `force` says so. */
  loadUserPresences(userIds: readonly string[], force = false): void {
    const wantedIds = force ? userIds : this.unknownOf(userIds);
    if (!wantedIds.length) {
      return;
    }
    wantedIds.forEach((id) => this.wantedIds.add(id));
    this.isForced ||= force;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      const ids = [...this.wantedIds];
      const asked = this.isForced ? ids : this.unknownOf(ids);
      this.wantedIds.clear();
      this.isForced = false;
      if (asked.length) {
        void this.fetch(asked);
      }
    }, COLLECT_MS);
  }

  /** The socket message that follows changes the dot. */
  async setManualPresence(userId: string, online: boolean): Promise<void> {
    try {
      await this.api.setManualPresence(online, userId);
    } catch (error) {
      this.feedback.showError('There was an error setting user presence.', error);
      throw error;
    }
  }

  private handleSocketEvent(message: PeopleSocketMessage): void {
    patchState(this.state, (state) => withPresenceMessage(state, message));
  }

  private async fetch(userIds: readonly string[], retries = new Retries()): Promise<void> {
    const belongs = this.generation.ofCommand();
    const mark = (isRetrieved: boolean) =>
      patchState(this.state, ({ retrievedStatusUserIds }) => ({
        retrievedStatusUserIds: withMarked(retrievedStatusUserIds, userIds, isRetrieved),
      }));
    mark(true);
    try {
      const presences = await this.api.getUserPresencesByIds(userIds);
      if (belongs()) {
        patchState(this.state, (state) => withPresences(state, presences));
      }
    } catch (error) {
      if (belongs()) {
        mark(false);
        if (retries.isFirst()) {
          this.feedback.showError('There was an error getting user presence.', error);
        }
        // Screens ask once; without an answer their dots would stay wrong.
        retries.after(error, async () => belongs() && this.fetch(userIds, retries));
      }
    }
  }

  private unknownOf(userIds: readonly string[]): readonly string[] {
    const known = untracked(this.state.retrievedStatusUserIds);
    return userIds.filter((id) => !known.has(id));
  }
}
