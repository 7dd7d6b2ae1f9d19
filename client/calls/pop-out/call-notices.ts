import { Service, inject } from '@angular/core';

import { NotificationService } from '@client/ui-kit/toast/notification.service';

import type { CallWindow } from './call-window';

/** Tells the person what has failed in the call, in the window that shows it. */
@Service()
export class CallNotices {
  private readonly notifications = inject(NotificationService);
  /** Gives the call's own window, if there is one. `CallPopOut` sets it. */
  popOutWindow: () => Pick<CallWindow, 'showError'> | undefined = () => undefined;

  showError(message: string): void {
    (this.popOutWindow() ?? this.notifications).showError(message);
  }
}
