import { Routes } from '@angular/router';

import { ChannelComponent } from '@client/chat/conversation/channel.component';
import { conversationRoutes } from '@client/chat/conversation/conversation-routes';

import { ShellComponent } from './shell.component';

/**
 * Everything that shows inside the shell. The first match wins: fixed paths stand before `:channelId`, or they
 * would be taken for chats.
 */
export const halvioRoutes: Routes = [
  {
    path: '',
    component: ShellComponent,
    title: 'Home',
    children: [{ path: ':channelId', component: ChannelComponent, children: conversationRoutes }],
  },
];
