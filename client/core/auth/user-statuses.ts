import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { patchState, signalState } from '@ngrx/signals';

import { DataBusEvents } from '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';
import { Generation } from '../facade/generation';
import { Retries } from '../facade/retries';
import { Feedback } from '../feedback/feedback';
import { RecentStatus, UserStatus } from '../records/people-records';
import { Identity } from '../session/identity';
import { NewUserStatus, UserStatusesApi } from './user-statuses-api';

interface StatusState {
  readonly currentStatus: UserStatus | undefined;
  readonly recentStatuses: readonly RecentStatus[] | undefined;
}

const NONE: StatusState = { currentStatus: undefined, recentStatuses: undefined };

/** Null empties the time of the end; a presence that isn't named stays. */
function patchedStatus(status: UserStatus, changes: NewUserStatus): UserStatus {
  const { presence, ...named } = changes;
  return { ...status, statusText: undefined, ...named, ...(presence && { presence }) };
}

/** The signed-in person's own status. What they choose shows at once, and goes back when it can't be saved. */
@Service()
export class UserStatuses {
  private readonly api = inject(UserStatusesApi);
  private readonly identity = inject(Identity);
  private readonly feedback = inject(Feedback);

  private readonly state = signalState(NONE);
  readonly currentStatus = this.state.currentStatus;
  readonly recentStatuses = this.state.recentStatuses;

  private readonly generation = new Generation();
  private readonly retries = new Retries();
  private hasLoaded = false;
  /** The newest status on its way to the service. */
  private saving: Promise<unknown> = Promise.resolve();

  constructor() {
    const bus = inject(ServiceBus);
    bus
      .on(DataBusEvents.BackOnline)
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.initUserStatuses());
    bus
      .on(DataBusEvents.ResetData)
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        this.hasLoaded = false;
        this.generation.onReset();
        patchState(this.state, NONE);
      });
  }

  /** Another org or time may have brought other statuses. */
  expectChanges(): void {
    this.hasLoaded = false;
  }

  readonly initializeUserStatuses = async (): Promise<void> => {
    if (!this.hasLoaded) {
      await this.initUserStatuses();
      this.hasLoaded = true;
    }
  };

  readonly initUserStatuses = async (): Promise<void> => {
    const userId = this.identity.userId();
    if (!userId) {
      return;
    }
    const belongs = this.generation.ofRead();
    try {
      const [current, recentStatuses] = await Promise.all([
        this.api.getCurrentStatus(userId),
        this.api.getRecentStatuses(userId),
      ]);
      if (belongs()) {
        patchState(this.state, { currentStatus: current ?? undefined, recentStatuses });
      }
      this.retries.end();
    } catch (error) {
      if (belongs()) {
        if (this.retries.isFirst()) {
          this.feedback.showError('Failed to load user statuses', error);
        }
        patchState(this.state, NONE);
        this.retries.after(error, this.initUserStatuses);
      }
    }
  };

  readonly setUserStatus = (status: NewUserStatus): void => {
    const userId = this.identity.userId();
    if (userId) {
      const shown = { id: '', ...status, userId };
      this.saving = this.api.setUserStatus(userId, status);
      void this.show(shown, this.saving, 'Failed to update status');
    }
  };

  readonly patchUserStatus = (changes: NewUserStatus): void => {
    const userId = this.identity.userId();
    const current = this.state.currentStatus();
    if (userId && current) {
      const request = this.withId(current, (id) => this.api.updateUserStatus(userId, id, changes));
      void this.show(patchedStatus(current, changes), request, 'Failed to update status');
    }
  };

  readonly clearUserStatus = (): void => {
    const userId = this.identity.userId();
    const current = this.state.currentStatus();
    if (userId && current) {
      const request = this.withId(current, (id) => this.api.clearUserStatus(userId, id));
      void this.show(undefined, request, 'Failed to clear status');
    }
  };

  readonly removeRecentStatus = async ({ userStatusId }: RecentStatus): Promise<void> => {
    const userId = this.identity.userId();
    if (!userId) {
      return;
    }
    try {
      await this.api.deleteRecentStatus(userId, userStatusId);
    } catch (error) {
      this.feedback.showError('Failed to remove recent status', error);
      throw error;
    }
    patchState(this.state, ({ recentStatuses }) => ({
      recentStatuses: recentStatuses?.filter((status) => status.userStatusId !== userStatusId),
    }));
  };

  readonly getUserStatus = async (userId: string, statusId: string): Promise<UserStatus | undefined> => {
    try {
      return await this.api.getUserStatus(userId, statusId);
    } catch (error) {
      this.feedback.showError('Failed to load user status', error);
      return undefined;
    }
  };

  /** A status that is still on its way to the service gets its id there. */
  private async withId({ id, userId }: UserStatus, send: (id: string) => Promise<unknown>): Promise<void> {
    if (id) {
      await send(id);
      return;
    }
    await this.saving.catch(() => undefined);
    const saved = await this.api.getCurrentStatus(userId);
    if (saved) {
      await send(saved.id);
    }
  }

  private async show(
    status: UserStatus | undefined,
    request: Promise<unknown>,
    failure: string,
  ): Promise<void> {
    const former = this.state.currentStatus();
    // What was read before this choice is older than it.
    this.generation.onReload();
    patchState(this.state, { currentStatus: status });
    try {
      await request;
      // Only the service knows the id of a new status, and what it offers again. A newer choice asks itself.
      if (this.state.currentStatus() === status) {
        await this.initUserStatuses();
      }
    } catch (error) {
      this.feedback.showError(failure, error);
      if (this.state.currentStatus() === status) {
        patchState(this.state, { currentStatus: former });
      }
    }
  }
}
