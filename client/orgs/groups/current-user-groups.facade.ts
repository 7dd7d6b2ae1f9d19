import { Service, computed, effect, inject, untracked } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { HalvioAdminApiService } from '@client/core/api/admin/halvio-admin-api.service';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { BaseFacade } from '@client/core/facade/base-facade';
import { Retries } from '@client/core/facade/retries';
import { LoggerService } from '@client/core/logging/logger.service';
import { PeopleSocketMessage } from '@client/core/records/people-socket-events';

interface CurrentUserGroupsState {
  /** "<org id>:<user id>" that the ids were loaded for. */
  readonly loadedFor: string | null;
  readonly groupIds: ReadonlySet<string>;
}

const NONE: CurrentUserGroupsState = { loadedFor: null, groupIds: new Set() };

/** The groups that the signed-in person belongs to. Settings name groups that may do something. */
@Service()
export class CurrentUserGroupsFacade extends BaseFacade<CurrentUserGroupsState> {
  private readonly api = inject(HalvioAdminApiService);
  private readonly auth = inject(AuthFacade);
  private readonly logger = inject(LoggerService);

  readonly state = this.initState(NONE);
  readonly groupIds = this.state.groupIds;
  readonly loadKey = computed(() => {
    const [orgId, userId] = [this.auth.currentOrgId(), this.auth.currentUserId()];
    return orgId && userId ? `${orgId}:${userId}` : null;
  });

  private readonly retries = new Retries();
  private running: { readonly key: string; readonly promise: Promise<void> } | undefined;

  constructor() {
    super();
    this.on('MessageReceived', (message) => this.handleSocketEvent(message as PeopleSocketMessage));
    effect(() => {
      const key = this.loadKey();
      if (key && key !== this.state.loadedFor()) {
        untracked(() => void this.load());
      }
    });
  }

  override initData(): void {
    void this.load(true);
  }

  override handleOffline(): void {
    this.logger.debug('[CurrentUserGroupsFacade] Handling offline state');
  }

  override handleOnline(): void {
    this.logger.debug('[CurrentUserGroupsFacade] Handling online state');
    void this.load(true);
  }

  override reset(): void {
    this.running = undefined;
    super.reset();
  }

  /** Never fails: until there is an answer the ids stay as they are. */
  load(force = false): Promise<void> {
    const key = this.loadKey();
    if (!key || (!force && this.state.loadedFor() === key)) {
      return Promise.resolve();
    }
    if (!force && this.running?.key === key) {
      return this.running.promise;
    }
    const promise = this.read(key, () => this.running?.promise === promise);
    this.running = { key, promise };
    return promise;
  }

  private async read(key: string, isNewest: () => boolean): Promise<void> {
    try {
      const groupIds = await this.api.getUserGroupIds(this.auth.currentUserId() ?? '');
      this.retries.end();
      if (isNewest() && this.loadKey() === key) {
        patchState(this.state, { loadedFor: key, groupIds: new Set(groupIds) });
      }
    } catch (error) {
      this.logger.error('[CurrentUserGroupsFacade] Failed to load current user group ids', error);
      if (isNewest() && this.loadKey() === key) {
        this.retries.after(error, () => this.load(true));
      }
    }
    if (isNewest()) {
      this.running = undefined;
    }
  }

  private handleSocketEvent(message: PeopleSocketMessage): void {
    const userId = this.auth.currentUserId();
    if (!this.state.loadedFor() || !userId) {
      return;
    }
    if (message.type === 'UserGroupDeleted') {
      this.setMember(message.groupId, false);
    } else if (message.type === 'UserGroupMembershipChanged') {
      if (message.addedUserIds?.includes(userId)) {
        this.setMember(message.groupId, true);
      } else if (message.removedUserIds?.includes(userId)) {
        this.setMember(message.groupId, false);
      }
    }
  }

  private setMember(groupId: string, isMember: boolean): void {
    const { groupIds } = this.state();
    if (groupIds.has(groupId) !== isMember) {
      const others = [...groupIds].filter((id) => id !== groupId);
      patchState(this.state, { groupIds: new Set(isMember ? [...others, groupId] : others) });
    }
  }
}
