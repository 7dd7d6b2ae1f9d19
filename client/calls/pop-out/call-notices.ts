import { Service, inject } from '@angular/core';

import { NotificationService } from '@client/ui-kit/toast/notification.service';

import { CallPopOut } from './call-pop-out';

/** Tells the person what has failed in the call, in the window that shows it. */
@Service()
export class CallNotices {
  private readonly popOut = inject(CallPopOut);
  private readonly notifications = inject(NotificationService);

  showError(message: string): void {
    (this.popOut.readyWindow ?? this.notifications).showError(message);
  }
}
