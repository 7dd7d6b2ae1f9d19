import { Signal, untracked } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';

import {
  CollectionState,
  newCollection,
  withEach,
  withMerged,
  withReplaced,
  withoutIds,
} from '@client/core/facade/collection-state';
import { withMarked } from '@client/core/utils/marked-ids';
import { NameDisplayPreference, User } from '@common/protocol/people-records';

import { OrgUser, decorateUser } from './org-user';

export interface UsersState {
  readonly users: CollectionState<OrgUser>;
  /** Ids for which the service has answered or refused. A user who is in here without a record is deleted. */
  readonly attemptedUserIds: ReadonlySet<string>;
  readonly loadedAllUsers: boolean;
}

export const initialUsersState: UsersState = {
  users: newCollection(),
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

  /** Whether the user is known, or known to be deleted. */
  isSettled(userId: string): boolean {
    const { attemptedUserIds, users } = untracked(this.state);
    return attemptedUserIds.has(userId) || users.entityMap.has(userId);
  }

  /** Stores users from the service. Those in `goneIds` are shown as deleted from now on. */
  answer(users: readonly User[], goneIds: readonly string[] = []): void {
    const settledIds = [...users.map(({ id }) => id), ...goneIds];
    patchState(this.state, (state) => {
      const left = withoutIds(state.users, goneIds);
      return {
        attemptedUserIds: withMarked(state.attemptedUserIds, settledIds, true),
        users: users.length ? withMerged(left, users.map(this.decorate)) : left,
      };
    });
  }

  change(userId: string, change: (user: OrgUser) => User): void {
    patchState(this.state, ({ users }) => ({
      users: withReplaced(users, userId, (user) => this.decorate(change(user))),
    }));
  }

  forgetAttempts(userIds: readonly string[]): void {
    patchState(this.state, ({ attemptedUserIds }) => ({
      attemptedUserIds: withMarked(attemptedUserIds, userIds, false),
    }));
  }

  decorateAll(): void {
    patchState(this.state, ({ users }) => ({ users: withEach(users, this.decorate) }));
  }

  private readonly decorate = (user: User): OrgUser => decorateUser(user, untracked(this.preference));
}
