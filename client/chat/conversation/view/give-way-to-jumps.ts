import { Signal, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { merge } from 'rxjs';

import { ServiceBus } from '@client/core/bus/service-bus';

import { ChannelContext } from '../../screen-state/conversation/channel-context';
import '../../screen-state/message-list-events';

/** Closes the panel that floats above the conversation when a message under it is to be seen. */
export function giveWayToJumps(isFloating: Signal<boolean>): void {
  const context = inject(ChannelContext);
  const bus = inject(ServiceBus);
  merge(bus.on('ScrollToMessage'), bus.on('JumpToMessage'))
    .pipe(takeUntilDestroyed())
    .subscribe(({ chatId }) => {
      if (context.isPrimary && isFloating() && chatId === context.channelId()) {
        context.closeSidebar();
      }
    });
}
