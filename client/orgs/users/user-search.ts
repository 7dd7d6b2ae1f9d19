/*
 * Turns scattered requests for user ids into few searches and stores the answers in the shared
 * records. request() gathers ids until a short timer fires; search() then asks for them, and asks
 * again for newcomers who weren't found. Failed searches go to onFailure(), which starts search()
 * anew after a growing pause or, in the end, parks the ids until askAgain(). After an awaited
 * answer the generation is checked, so an outdated one isn't stored. refresh() goes its own way,
 * in slices and without repeats.
 */
import { inject } from '@angular/core';

import { Generation } from '@client/core/facade/generation';
import { Feedback } from '@client/core/feedback/feedback';
import { isTransientFailure } from '@client/core/http/http-errors';
import { LoggerService } from '@client/core/logging/logger.service';
import { User } from '@client/core/records/people-records';

import { UserRecords } from './user-records';
import { UsersApi } from './users-api';

/** Parts of a screen ask one after another; their people come with one request. */
const COLLECT_MS = 100;
/**
 * Used twice: between the rounds of one search for newcomers, and between whole searches that
 * failed. Four pauses allow five tries, with 15 seconds of waiting in all.
 */
const RETRY_DELAYS_MS = [1000, 2000, 4000, 8000];
const SLICE_SIZE = 100;

export interface LoadUsersOptions {
  /** The people are so new that the service may not find them yet. */
  readonly retryMissing?: boolean;
}

/** Loads people by their ids. */
export class UserSearch {
  private readonly api = inject(UsersApi);
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);

  /** What the next request asks for, and whether to insist. */
  private wanted = new Map<string, boolean>();
  private timer: ReturnType<typeof setTimeout> | undefined;
  /** Ids that got no answer however often they were asked for. */
  private unanswered = new Set<string>();

  constructor(
    private readonly records: UserRecords,
    private readonly generation: Generation,
  ) {}

  request(userIds: readonly string[], { retryMissing = false }: LoadUsersOptions = {}): void {
    const newIds = userIds.filter((id) => !this.wanted.has(id) && !this.records.isSettled(id));
    if (!newIds.length) {
      return;
    }
    newIds.forEach((id) => this.wanted.set(id, retryMissing));
    // Each call with new ids starts the wait afresh: ids asked for at 0 and at 60 ms leave
    // together at 160 ms.
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      const { wanted } = this;
      // Ids that arrive from now on belong to the next request, while the callback below keeps
      // reading the old map.
      this.wanted = new Map();
      void this.search([...wanted.keys()], (id) => wanted.get(id) === true);
    }, COLLECT_MS);
  }

  /** Reads known people again; whoever isn't found any more is gone. Ends with the next outage. */
  async refresh(userIds: readonly string[]): Promise<void> {
    const belongs = this.generation.ofRead();
    // 250 ids make slices of 100, 100 and 50. The first failure ends the rest, with a log entry
    // but no toast.
    for (let start = 0; start < userIds.length; start += SLICE_SIZE) {
      const slice = userIds.slice(start, start + SLICE_SIZE);
      let users: readonly User[];
      try {
        users = await this.api.search(slice);
      } catch (error) {
        this.logger.warn('[UsersFacade] Refreshing users after reconnect failed', error);
        return;
      }
      if (!belongs()) {
        return;
      }
      const foundIds = new Set(users.map(({ id }) => id));
      this.records.remove(slice.filter((id) => !foundIds.has(id)));
      this.records.merge(users);
    }
  }

  askAgain(): void {
    // Copied before clearing; request() then leaves out whoever has been settled meanwhile.
    const ids = [...this.unanswered];
    this.unanswered.clear();
    this.request(ids);
  }

  forget(): void {
    // Stops only the gathering timer; searches under way end by their own generation check.
    clearTimeout(this.timer);
    this.wanted.clear();
    this.unanswered.clear();
  }

  private async search(
    userIds: readonly string[],
    mayAppear: (id: string) => boolean,
    failures = 0,
  ): Promise<void> {
    const belongs = this.generation.ofCommand();
    // Some may have been settled by another load during the pause before this search.
    let asked = userIds.filter((id) => !this.records.isSettled(id));
    this.records.setLoading(asked);
    for (let attempt = 0; asked.length > 0; attempt++) {
      let users: readonly User[];
      try {
        users = await this.api.search(asked);
      } catch (error) {
        if (belongs()) {
          this.onFailure(asked, mayAppear, error, failures, attempt);
        }
        return;
      }
      if (!belongs()) {
        return;
      }
      const found = new Set(users.map(({ id }) => id));
      const delay = RETRY_DELAYS_MS[attempt];
      // If a and b are asked for and only a is found, b alone is asked for again, provided it may
      // appear. The fifth round has no delay left, so it counts nobody as missing and the loop
      // ends.
      const missing = delay ? asked.filter((id) => mayAppear(id) && !found.has(id)) : [];
      this.records.merge(
        users,
        asked.filter((id) => !missing.includes(id)),
      );
      asked = missing;
      if (missing.length) {
        await new Promise((resolve) => setTimeout(resolve, delay));
        if (!belongs()) {
          return;
        }
      }
    }
  }

  /** A service in trouble says nothing about the people: they stay "loading" and are asked for again. */
  private onFailure(
    userIds: readonly string[],
    mayAppear: (id: string) => boolean,
    error: unknown,
    failures: number,
    attempt: number,
  ): void {
    // Only a failure of the very first request brings a toast; later ones for the same ids are
    // just logged.
    if (failures + attempt === 0) {
      this.feedback.showError('There was an error getting users.', error);
    }
    if (!isTransientFailure(error)) {
      this.logger.warn('[UsersFacade] User search was refused', userIds, error);
      this.records.merge([], userIds);
      return;
    }
    this.logger.warn('[UsersFacade] User search failed transiently', userIds, error);
    this.records.release(userIds);
    const delay = RETRY_DELAYS_MS[failures];
    // After 0 to 3 earlier failures the pause is 1, 2, 4 or 8 seconds. The fifth failed search
    // finds none left, and its ids wait for askAgain().
    if (delay === undefined) {
      userIds.forEach((id) => this.unanswered.add(id));
      return;
    }
    const belongs = this.generation.ofCommand();
    setTimeout(() => {
      if (belongs()) {
        void this.search(userIds, mayAppear, failures + 1);
      }
    }, delay);
  }
}
