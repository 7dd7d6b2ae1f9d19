import { inject } from '@angular/core';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';

/** Asks, and then marks everything as read. */
export class MarkAllRead {
  private readonly data = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly dialogs = inject(DialogService);
  private isAsking = false;

  readonly confirm = async (): Promise<void> => {
    if (this.isAsking || !this.data.hasUnreads()) {
      return;
    }
    this.isAsking = true;
    try {
      await this.dialogs.confirm(
        {
          title: 'Mark all as read?',
          message: 'This will mark every channel, direct message, and thread in this organization as read.',
          primaryButton: 'Mark All as Read',
        },
        // A toast tells of a failure.
        () => void this.store.markAllChannelsAsRead().catch(() => undefined),
      );
    } finally {
      this.isAsking = false;
    }
  };
}
