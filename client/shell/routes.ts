import { Routes } from '@angular/router';

import { ChannelComponent } from '@client/chat/conversation/channel.component';
import { conversationRoutes } from '@client/chat/conversation/conversation-routes';

import { ShellComponent } from './shell.component';

/** Addresses of pages that aren't there yet. No chat is meant by them. */
const withoutPage = ['search', 'activity', 'organizations'];

/**
 * Everything that shows inside the shell. The first match wins: fixed paths stand before `:channelId`, or they
 * would be taken for chats.
 */
export const halvioRoutes: Routes = [
  {
    path: '',
    component: ShellComponent,
    title: 'Home',
    children: [
      ...withoutPage.map((path) => ({ path, redirectTo: '' })),
      { path: ':channelId', component: ChannelComponent, children: conversationRoutes },
    ],
  },
];
