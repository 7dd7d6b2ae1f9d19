import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { patchState, signalState } from '@ngrx/signals';

import { RecentStatus, UserStatus } from '@common/protocol/people-records';

import { DataBusEvents } from '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';
import { Generation } from '../facade/generation';
import { Loader } from '../facade/loader';
import { Feedback } from '../feedback/feedback';
import { Senders } from '../http/senders';
import { Identity } from '../session/identity';
import { NewUserStatus, UserStatusesApi } from './user-statuses-api';

interface StatusState {
  readonly currentStatus: UserStatus | undefined;
  readonly recentStatuses: readonly RecentStatus[] | undefined;
}

const NONE: StatusState = { currentStatus: undefined, recentStatuses: undefined };

/**
 * The status with these changes, which always replace its text. An end time of `null` removes the end; without a
 * presence the old one stays.
 */
function patchedStatus(status: UserStatus, changes: NewUserStatus): UserStatus {
  const { presence, ...named } = changes;
  return { ...status, statusText: undefined, ...named, ...(presence && { presence }) };
}

/** The signed-in person's own status. A new choice shows at once, and is taken back if it can't be saved. */
@Service()
export class UserStatuses {
  private readonly api = inject(UserStatusesApi);
  private readonly identity = inject(Identity);
  private readonly senders = inject(Senders);
  private readonly feedback = inject(Feedback);

  private readonly state = signalState(NONE);
  readonly currentStatus = this.state.currentStatus;
  readonly recentStatuses = this.state.recentStatuses;

  private readonly generation = new Generation();
  private readonly statuses = new Loader(
    {
      read: ([userId = '']: readonly string[]) =>
        Promise.all([this.api.getCurrentStatus(userId), this.api.getRecentStatuses(userId)]),
      write: ([current, recentStatuses]) => {
        this.saved = current ?? undefined;
        patchState(this.state, { currentStatus: this.saved, recentStatuses });
      },
      failure: 'Failed to load user statuses',
      isShown: (userId) => userId === this.identity.userId(),
    },
    this.generation,
  );
  /** The newest status on its way to the service. */
  private saving: Promise<unknown> = Promise.resolve();
  /** The last status that the service has accepted. It shows again when a newer choice can't be saved. */
  private saved: UserStatus | undefined;

  constructor() {
    const bus = inject(ServiceBus);
    bus
      .on(DataBusEvents.BackOnline)
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.generation.onReload());
    bus
      .on(DataBusEvents.ResetData)
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        this.generation.onReset();
        this.saved = undefined;
        patchState(this.state, NONE);
      });
  }

  /** Forgets the loaded statuses: after a switch of orgs or a gap in the connection there may be others. */
  expectChanges(): void {
    this.statuses.forget();
  }

  readonly initializeUserStatuses = async (): Promise<void> => {
    const userId = this.identity.userId();
    if (userId) {
      await this.statuses.load(userId);
    }
  };

  readonly initUserStatuses = async (): Promise<void> => {
    const userId = this.identity.userId();
    if (userId) {
      await this.statuses.refresh(userId);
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

  /**
   * Sends something about a status with its id. If the status is still being saved, its id is asked for
   * afterwards.
   */
  private async withId({ id, userId }: UserStatus, send: (id: string) => Promise<unknown>): Promise<void> {
    if (id) {
      await send(id);
      return;
    }
    const asSender = this.senders.fixed();
    await this.saving.catch(() => undefined);
    const saved = await asSender(() => this.api.getCurrentStatus(userId));
    if (saved) {
      await asSender(() => send(saved.id));
    }
  }

  private async show(
    status: UserStatus | undefined,
    request: Promise<unknown>,
    failure: string,
  ): Promise<void> {
    // Somebody else may be signed in when the answer comes.
    const belongs = this.generation.ofCommand();
    const isShown = () => belongs() && this.state.currentStatus() === status;
    patchState(this.state, { currentStatus: status });
    this.statuses.changed(this.identity.userId() ?? '');
    try {
      await request;
      if (belongs()) {
        this.saved = status;
      }
      // The service gives the new status its id and adds it to the recent ones, so both are read again. If
      // the person has chosen another one meanwhile, that choice does this.
      if (isShown()) {
        await this.initUserStatuses();
      }
    } catch (error) {
      if (belongs()) {
        this.feedback.showError(failure, error);
      }
      if (isShown()) {
        patchState(this.state, { currentStatus: this.saved });
      }
    }
  }
}
