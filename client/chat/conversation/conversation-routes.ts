import { Routes } from '@angular/router';

import { ChannelMode } from '../state/conversation/channel-context';
import { ChannelComponent } from './channel.component';
import { ThreadsComponent } from './threads/threads.component';

/** The side panel of a conversation. A thread there is a conversation of its own. */
export const conversationRoutes: Routes = [
  { path: 'threads', component: ThreadsComponent },
  { path: 'threads/:threadId', component: ChannelComponent, data: { channelMode: ChannelMode.Thread } },
  {
    path: 'create-thread/:parentChannelId/:messageId',
    component: ChannelComponent,
    title: 'Create Thread',
    data: { channelMode: ChannelMode.Thread, isCreatingThread: true },
  },
];
