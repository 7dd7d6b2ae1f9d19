import { Routes } from '@angular/router';

import { ChannelComponent } from '@client/chat/conversation/channel.component';
import { conversationRoutes } from '@client/chat/conversation/conversation-routes';
import { Feature } from '@client/core/features/features';

import { EmbedAuthErrorComponent } from './embed-auth-error.component';
import { EmbedAuthWrapperComponent } from './embed-auth-wrapper.component';

/** What shows in the frames of other sites. Every address below `/embed` stays there. */
export const embedRoutes = (features: readonly Feature[]): Routes => [
  { path: 'auth-error', component: EmbedAuthErrorComponent, title: 'Authentication Required' },
  {
    path: '',
    component: EmbedAuthWrapperComponent,
    children: [
      {
        path: 'channel/:channelId',
        component: ChannelComponent,
        title: 'Channel',
        children: conversationRoutes(features),
      },
    ],
  },
];
