import { Routes } from '@angular/router';

import { Feature, entriesOf } from '@client/core/features/features';

import { ChannelComponent } from './channel.component';
import { panelRoute } from './panels/panel';
import { ChannelMode } from '../screen-state/conversation/channel-context';

/** What stands beside a conversation: its panels, and its threads, which are conversations of their own. */
export const conversationRoutes = (features: readonly Feature[]): Routes => [
  ...entriesOf(features, 'panels').map(panelRoute),
  { path: 'threads/:threadId', component: ChannelComponent, data: { channelMode: ChannelMode.Thread } },
  {
    path: 'create-thread/:parentChannelId/:messageId',
    component: ChannelComponent,
    title: 'Create Thread',
    data: { channelMode: ChannelMode.Thread, isCreatingThread: true },
  },
];
