import { Signal, untracked } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';

import {
  CollectionState,
  newCollection,
  withMerged,
  withReplaced,
  withoutIds,
} from '@client/core/facade/collection-state';
import { NameDisplayPreference, User } from '@client/core/records/people-records';

import { OrgUser, decorateUser } from './org-user';

export interface UsersState {
  readonly users: CollectionState<OrgUser>;
  readonly userIdsLoading: ReadonlySet<string>;
  /** Ids that the service has answered for, or won't. Whoever is in here and has no record is gone. */
  readonly attemptedUserIds: ReadonlySet<string>;
  readonly loadedAllUsers: boolean;
}

export const initialUsersState: UsersState = {
  users: newCollection(),
  userIdsLoading: new Set(),
  attemptedUserIds: new Set(),
  loadedAllUsers: false,
};

/** The state that the loaders and event handlers of `UsersFacade` share. Every record enters through here. */
export class UserRecords {
  constructor(
    readonly state: SignalState<UsersState>,
    private readonly preference: Signal<NameDisplayPreference>,
  ) {}

  get(userId: string): OrgUser | undefined {
    return untracked(this.state.users.entityMap).get(userId);
  }

  /** There, on its way, or known not to be there. */
  isSettled(userId: string): boolean {
    const { userIdsLoading, attemptedUserIds, users } = untracked(this.state);
    return userIdsLoading.has(userId) || attemptedUserIds.has(userId) || users.entityMap.has(userId);
  }

  /** Takes over what the service answered when it was asked for these ids. */
  merge(users: readonly User[], askedIds: readonly string[] = users.map(({ id }) => id)): void {
    patchState(this.state, (state) => ({
      ...settled(state, askedIds),
      users: users.length ? withMerged(state.users, users.map(this.decorate)) : state.users,
    }));
  }

  change(userId: string, change: (user: OrgUser) => User): void {
    patchState(this.state, ({ users }) => ({
      users: withReplaced(users, userId, (user) => this.decorate(change(user))),
    }));
  }

  /** From now on these people read as deleted. */
  remove(userIds: readonly string[]): void {
    patchState(this.state, (state) => ({
      ...settled(state, userIds),
      users: withoutIds(state.users, userIds),
    }));
  }

  setLoading(userIds: readonly string[]): void {
    patchState(this.state, ({ userIdsLoading }) => ({
      userIdsLoading: new Set([...userIdsLoading, ...userIds]),
    }));
  }

  /** They can be asked for again. */
  release(userIds: readonly string[]): void {
    patchState(this.state, ({ userIdsLoading }) => ({ userIdsLoading: without(userIdsLoading, userIds) }));
  }

  forgetAttempts(userIds: readonly string[]): void {
    patchState(this.state, ({ attemptedUserIds }) => ({
      attemptedUserIds: without(attemptedUserIds, userIds),
    }));
  }

  decorateAll(): void {
    const { entities } = untracked(this.state.users);
    if (entities.length) {
      this.merge(entities, []);
    }
  }

  private readonly decorate = (user: User): OrgUser => decorateUser(user, untracked(this.preference));
}

function settled({ userIdsLoading, attemptedUserIds }: UsersState, userIds: readonly string[]) {
  return {
    userIdsLoading: without(userIdsLoading, userIds),
    attemptedUserIds: userIds.every((id) => attemptedUserIds.has(id))
      ? attemptedUserIds
      : new Set([...attemptedUserIds, ...userIds]),
  };
}

/** The same set when there is nothing to remove. */
function without(ids: ReadonlySet<string>, removed: readonly string[]): ReadonlySet<string> {
  if (!removed.some((id) => ids.has(id))) {
    return ids;
  }
  const left = new Set(ids);
  removed.forEach((id) => left.delete(id));
  return left;
}
