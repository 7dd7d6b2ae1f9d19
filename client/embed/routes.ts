import { Routes } from '@angular/router';

import { ChannelComponent } from '@client/chat/conversation/channel.component';
import { conversationRoutes } from '@client/chat/conversation/conversation-routes';
import { Feature } from '@client/core/features/features';

import { EmbedAuthErrorComponent } from './embed-auth-error.component';
import { EmbedAuthWrapperComponent } from './embed-auth-wrapper.component';
import { EmbeddedShellComponent } from './embedded-shell.component';

/** What shows in the frames of other sites. Every address below `/embed` stays there. */
export const embedRoutes = (features: readonly Feature[]): Routes => {
  const conversation = { component: ChannelComponent, children: conversationRoutes(features) };
  return [
    { path: 'auth-error', component: EmbedAuthErrorComponent, title: 'Authentication Required' },
    {
      path: '',
      component: EmbedAuthWrapperComponent,
      children: [
        {
          path: 'full',
          component: EmbeddedShellComponent,
          title: 'Halvio',
          children: [{ path: ':channelId', ...conversation }],
        },
        { path: 'channel/:channelId', title: 'Channel', ...conversation },
        { path: '**', redirectTo: 'full' },
      ],
    },
  ];
};
