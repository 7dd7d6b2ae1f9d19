import { Injector, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { MessageDraftService } from '@client/chat/screen-state/drafts/message-draft.service';
import '@client/core/bus/core-bus-events';
import { ServiceBus } from '@client/core/bus/service-bus';
import { DraftService } from '@client/todos/add/draft.service';

/**
 * Deletes what somebody has begun to write once they choose to log out, since others may use the computer after them.
 * When a session merely runs out, it waits for them.
 */
export function forgetUnsentTexts(): void {
  const injector = inject(Injector);
  inject(ServiceBus)
    .on('LeavingForGood')
    .pipe(takeUntilDestroyed())
    .subscribe(() => {
      injector.get(MessageDraftService).forgetOwn();
      injector.get(DraftService).forgetOwn();
    });
}
