import { inject, untracked } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { UserApi } from '@client/core/api/user-api';
import { Generation } from '@client/core/facade/generation';
import { Loader } from '@client/core/facade/loader';
import { User } from '@common/protocol/people-records';

import { UserRecords } from './user-records';
import { UsersApi } from './users-api';

/** Pauses before somebody who was just added is asked for again: the service may not find them at once. */
const NEWCOMER_PAUSES_MS = [1000, 2000, 4000, 8000];
const SLICE_SIZE = 100;
const FAILURE = 'There was an error getting users.';

/** All users from the service, and the store's users at the time of the request. */
interface Directory {
  readonly users: readonly User[];
  readonly before: ReadonlyMap<string, User>;
}

/** Reads the people of the org: those whom a screen asks for, or everybody. */
export class UserReader {
  private readonly api = inject(UsersApi);
  private readonly userApi = inject(UserApi);

  /** People who were just added, and may not be found yet. */
  private readonly newcomers = new Set<string>();
  private readonly byId: Loader<string, readonly User[]>;
  private readonly withRoles: Loader<string, User>;
  private readonly everybody: Loader<string, Directory>;

  constructor(
    private readonly records: UserRecords,
    private readonly generation: Generation,
  ) {
    this.byId = new Loader(
      {
        read: (ids) => this.search(ids),
        write: (users, ids) => this.write(users, ids),
        failure: FAILURE,
        onRefusal: (ids) => records.answer([], this.missing(ids)),
        held: (id) => records.get(id),
        isShown: () => this.everybody.status() === 'not asked',
        collectMs: 100,
      },
      generation,
    );
    this.withRoles = new Loader(
      {
        read: ([id = '']) => this.userApi.getUser(id),
        write: (user) => records.answer([user]),
        failure: 'Failed to retrieve user after role update',
        held: (id) => records.get(id),
        mostKeys: 1,
      },
      generation,
    );
    this.everybody = new Loader(
      {
        read: async () => ({ before: this.known(), users: await this.api.getUsers() }),
        write: (directory) => this.writeAll(directory),
        failure: FAILURE,
        isShown: () => true,
      },
      generation,
    );
  }

  readonly isLoadingAll = () => this.everybody.status() === 'loading';
  readonly hasFailedToLoadAll = () => this.everybody.status() === 'failed';

  readonly loadAll = (force = false): Promise<void> =>
    force ? this.everybody.refreshOrJoin() : this.everybody.load();

  /** Loads people who aren't known yet. Those who are known to be deleted aren't asked for again. */
  async load(ids: readonly string[]): Promise<void> {
    const unknown = ids.filter((id) => !this.records.isSettled(id));
    if (unknown.length) {
      await this.byId.load(...unknown);
    }
  }

  async refresh(...ids: readonly string[]): Promise<void> {
    if (ids.length) {
      await this.byId.refresh(...ids);
    }
  }

  readonly refreshRoles = (id: string): Promise<void> => this.withRoles.refresh(id);

  /**
   * Loads people who were just added, or of whom the service tells more than before. They aren't shown as deleted while it
   * can't find them yet.
   */
  async loadNewcomers(ids: readonly string[]): Promise<void> {
    const belongs = this.generation.ofCommand();
    ids.forEach((id) => this.newcomers.add(id));
    await this.refresh(...ids);
    for (const pause of NEWCOMER_PAUSES_MS) {
      if (this.missing(ids).length && belongs()) {
        await new Promise((resolve) => setTimeout(resolve, pause));
        await this.refresh(...(belongs() ? this.missing(ids) : []));
      }
    }
    ids.forEach((id) => this.newcomers.delete(id));
    if (belongs()) {
      this.records.answer([], this.missing(ids));
    }
  }

  private write(users: readonly User[], ids: readonly string[]): void {
    const left = new Set(ids);
    const found = users.filter(({ id }) => left.delete(id) || !this.records.isSettled(id));
    this.records.answer(
      found,
      [...left].filter((id) => !this.newcomers.has(id)),
    );
  }

  /**
   * Searches for users. When known ones are read again, as after an outage, there may be thousands, so that
   * happens in portions.
   */
  private async search(ids: readonly string[]): Promise<readonly User[]> {
    const size = ids.some((id) => this.records.get(id)) ? SLICE_SIZE : ids.length;
    const users: User[] = [];
    const isWanted = this.generation.ofRead();
    for (let start = 0; start < ids.length && isWanted(); start += size) {
      users.push(...(await this.api.search(ids.slice(start, start + size))));
    }
    return users;
  }

  private writeAll({ users, before }: Directory): void {
    const fresh = users.filter(({ id }) => this.records.get(id) === before.get(id));
    const freshIds = new Set(fresh.map(({ id }) => id));
    this.records.answer(fresh);
    patchState(this.records.state, { loadedAllUsers: true });
    // Users who have changed during the request, or who aren't in the list, are read singly.
    const others = [...this.known().keys()].filter((id) => !freshIds.has(id));
    if (others.length) {
      void this.byId.load(...others);
    }
  }

  private missing(ids: readonly string[]): readonly string[] {
    return ids.filter((id) => !this.records.get(id));
  }

  private known(): ReadonlyMap<string, User> {
    return untracked(this.records.state.users.entityMap);
  }
}
