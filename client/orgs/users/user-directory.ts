import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { HalvioAdminApiService } from '@client/core/api/admin/halvio-admin-api.service';
import { EntityStateHelper } from '@client/core/facade/entity-state-helper';
import { Generation } from '@client/core/facade/generation';
import { Feedback } from '@client/core/feedback/feedback';

import { UserRecords } from './user-records';

/** Loads everybody of the org, for the screens that list or search people. */
export class UserDirectory {
  private readonly api = inject(HalvioAdminApiService);
  private readonly feedback = inject(Feedback);

  /** All who ask meanwhile share it. */
  private running: Promise<void> | undefined;
  /** Some screen needs everybody, so an outage has to be followed by another load. */
  isWanted = false;

  constructor(
    private readonly records: UserRecords,
    private readonly generation: Generation,
  ) {}

  readonly load = (force = false): Promise<void> => {
    if (this.running) {
      return this.running;
    }
    if (!force && this.records.state.loadedAllUsers()) {
      return Promise.resolve();
    }
    this.isWanted = true;
    const running = this.read().finally(() => {
      if (this.running === running) {
        this.running = undefined;
      }
    });
    return (this.running = running);
  };

  /** What is still under way is too old. */
  expectChanges(): void {
    this.running = undefined;
    patchState(this.records.state, { loadedAllUsers: false });
  }

  forget(): void {
    this.running = undefined;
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
        throw error;
      }
    } finally {
      if (belongs()) {
        EntityStateHelper.setLoadingState(state, 'users', false);
      }
    }
  }
}
