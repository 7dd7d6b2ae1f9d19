import { Provider, inject } from '@angular/core';

import { ChannelContext } from './channel-context';
import { InMemoryChannelContext } from './in-memory-channel-context';
import { RoutedChannelContext } from './routed-channel-context';
import { ViewState } from './view-state';

/**
 * Provides the context of a conversation view: that of the nearest screen around it with an
 * `InMemoryChannelContext`, else the one that follows the address.
 */
export function provideChannelContext(): Provider[] {
  return [
    RoutedChannelContext,
    {
      provide: ChannelContext,
      useFactory: () =>
        inject(InMemoryChannelContext, { optional: true, skipSelf: true }) ?? inject(RoutedChannelContext),
    },
    ViewState,
  ];
}
