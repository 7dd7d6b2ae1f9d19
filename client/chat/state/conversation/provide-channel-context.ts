import { Provider, inject } from '@angular/core';

import { ChannelContext } from './channel-context';
import { InMemoryChannelContext } from './in-memory-channel-context';
import { RoutedChannelContext } from './routed-channel-context';
import { ViewState } from './view-state';

/**
 * For each conversation view. It follows the nearest screen around it that provides an
 * `InMemoryChannelContext`, else the address.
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
