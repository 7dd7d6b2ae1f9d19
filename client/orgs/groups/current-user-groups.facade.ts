/*
 * Holds the ids of the groups that the signed-in person belongs to in the current org. An effect
 * loads them whenever the pair of org and user changes, and socket events adjust the set in
 * between. The pair also serves as the loader's key, by which late answers are told apart.
 */
import { Service, computed, effect, inject, untracked } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BaseFacade } from '@client/core/facade/base-facade';
import { ServerEvents } from '@client/core/socket/server-events';

import { UserGroupsApi } from './user-groups-api';

interface CurrentUserGroupsState {
  /** The org and the user that the ids were loaded for, as "<org id>:<user id>". */
  readonly loadedFor: string | null;
  readonly groupIds: ReadonlySet<string>;
}

const NONE: CurrentUserGroupsState = { loadedFor: null, groupIds: new Set() };

/** The groups that the signed-in person belongs to. Settings name groups whose members may do something. */
@Service()
export class CurrentUserGroupsFacade extends BaseFacade<CurrentUserGroupsState> {
  private readonly api = inject(UserGroupsApi);
  private readonly auth = inject(AuthFacade);

  readonly state = this.initState(NONE);
  readonly groupIds = this.state.groupIds;
  /**
   * Null while either id is missing, which keeps load() from asking at all.
   */
  readonly loadKey = computed(() => {
    const [orgId, userId] = [this.auth.currentOrgId(), this.auth.currentUserId()];
    return orgId && userId ? `${orgId}:${userId}` : null;
  });

  private readonly ids = this.loader<string, readonly string[]>({
    read: () => this.api.getUserGroupIds(this.auth.currentUserId() ?? ''),
    write: (groupIds, [loadedFor = null]) => {
      // An answer for "org-1:u1" that comes after the switch to org-2 no longer matches the key
      // and is dropped.
      if (loadedFor === this.loadKey()) {
        patchState(this.state, { loadedFor, groupIds: new Set(groupIds) });
      }
    },
    isShown: (key) => key === this.loadKey(),
  });

  constructor() {
    super();
    inject(ServerEvents).on({
      UserGroupDeleted: ({ groupId }) => this.setMember(groupId, false),
      UserGroupMembershipChanged: ({ groupId, addedUserIds, removedUserIds }) => {
        const userId = this.auth.currentUserId() ?? '';
        // Checked first, so someone named in both lists ends up as a member.
        if (addedUserIds?.includes(userId)) {
          this.setMember(groupId, true);
        } else if (removedUserIds?.includes(userId)) {
          this.setMember(groupId, false);
        }
      },
    });
    effect(() => {
      if (this.loadKey() && !this.auth.lacksSecondFactor()) {
        untracked(() => void this.load());
      }
    });
  }

  override initData(): void {
    void this.load(true);
  }

  /** Never throws; after a failure the known ids stay. */
  async load(force = false): Promise<void> {
    const key = this.loadKey();
    if (key) {
      // A forced load reads again even if the ids are known, as after an outage.
      await (force ? this.ids.refresh(key) : this.ids.load(key));
    }
  }

  private setMember(groupId: string, isMember: boolean): void {
    const { groupIds } = this.state();
    // Without a real change the Set stays the same object, and whatever depends on it isn't
    // computed again.
    if (groupIds.has(groupId) !== isMember) {
      const others = [...groupIds].filter((id) => id !== groupId);
      patchState(this.state, { groupIds: new Set(isMember ? [...others, groupId] : others) });
    }
    // Also before the first answer, which may be older.
    this.ids.changed(this.loadKey() ?? '');
  }
}
