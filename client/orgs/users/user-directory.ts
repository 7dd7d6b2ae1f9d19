/*
 * Reads the complete list of users into the shared records, and keeps in `loadedAllUsers` whether
 * that list still holds. Screens call load(), which skips the request when the list is there. A
 * read checks its generation once the answer arrives and drops what no longer belongs.
 * expectChanges() lets go of a running read and clears the mark, so that the next load() asks
 * again.
 */
import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { EntityStateHelper } from '@client/core/facade/entity-state-helper';
import { Generation } from '@client/core/facade/generation';
import { SharedLoad } from '@client/core/facade/shared-load';
import { Feedback } from '@client/core/feedback/feedback';

import { UserRecords } from './user-records';
import { UsersApi } from './users-api';

/** Loads everybody of the org, for the screens that list or search people. */
export class UserDirectory {
  private readonly api = inject(UsersApi);
  private readonly feedback = inject(Feedback);

  private readonly everybody = new SharedLoad(() => this.read());
  /** Some screen needs everybody, so an outage has to be followed by another load. */
  isWanted = false;

  constructor(
    private readonly records: UserRecords,
    private readonly generation: Generation,
  ) {}

  readonly load = (force = false): Promise<void> => {
    // While a read is running, callers go on to start() even if an older list is marked as loaded.
    if (!force && !this.everybody.isRunning && this.records.state.loadedAllUsers()) {
      return Promise.resolve();
    }
    this.isWanted = true;
    return this.everybody.start();
  };

  /** What is still under way is too old. */
  expectChanges(): void {
    this.everybody.forget();
    patchState(this.records.state, { loadedAllUsers: false });
  }

  forget(): void {
    this.everybody.forget();
    this.isWanted = false;
  }

  private async read(): Promise<void> {
    const { state } = this.records;
    const belongs = this.generation.ofRead();
    EntityStateHelper.setLoadingState(state, 'users', true);
    try {
      const users = await this.api.getUsers();
      if (belongs()) {
        this.records.merge(users);
        patchState(state, { loadedAllUsers: true });
      }
    } catch (error) {
      if (belongs()) {
        this.feedback.showError('There was an error getting users.', error);
        // A current failure is shown and passed on; an outdated one ends quietly.
        throw error;
      }
    } finally {
      // A later generation may have a read of its own, whose loading mark an outdated one must not
      // end.
      if (belongs()) {
        EntityStateHelper.setLoadingState(state, 'users', false);
      }
    }
  }
}
