import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { Retries } from '@client/core/facade/retries';
import { LoggerService } from '@client/core/logging/logger.service';

import { ChatStore } from '../chat-store';
import { RoleRequests } from '../members/role-requests';
import { UnreadCounts } from '../reading/unread-counts';
import { NotificationSettings } from '../settings/notification-settings';

/** Loads what the right bar shows of the chat: requests, what is unread in other orgs, snoozing. */
export class RightNavigation {
  private readonly logger = inject(LoggerService);
  private readonly retries = new Retries();

  constructor(
    private readonly store: ChatStore,
    private readonly requests: RoleRequests,
    private readonly unreads: UnreadCounts,
    private readonly notifications: NotificationSettings,
  ) {}

  /** Never rejects; what failed is loaded again later, or at the next call. */
  readonly initializeRightNavData = async (): Promise<void> => {
    if (this.store.state.hasLoadedRightNavData()) {
      return;
    }
    this.logger.debug('[HalvioFacade] Loading right nav data');
    patchState(this.store.state, { hasLoadedRightNavData: true });
    const belongs = this.store.generation.ofRead();
    void this.requests.initializeHalvioRequests();
    const results = await Promise.allSettled([
      this.unreads.getExternalUnreads(),
      this.notifications.loadGlobalNotificationSettings(),
    ]);
    const failure = results.find((result) => result.status === 'rejected');
    if (failure && belongs()) {
      this.logger.error('[HalvioFacade] Failed to load right nav data', failure.reason);
      patchState(this.store.state, { hasLoadedRightNavData: false });
      this.retries.after(failure.reason, this.initializeRightNavData);
    } else {
      this.retries.end();
    }
  };
}
