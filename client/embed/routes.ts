import { Routes } from '@angular/router';

import { ChannelComponent } from '@client/chat/conversation/channel.component';
import { conversationRoutes } from '@client/chat/conversation/conversation-routes';
import { Feature } from '@client/core/features/features';

import { CHANNEL, CHANNELS, FULL } from './embed-addresses';
import { EmbedAuthErrorComponent } from './embed-auth-error.component';
import { EmbedAuthWrapperComponent } from './embed-auth-wrapper.component';
import { EmbeddedChannelComponent } from './screens/embedded-channel.component';
import { EmbeddedLeftBarComponent } from './screens/embedded-left-bar.component';
import { EmbeddedShellComponent } from './screens/embedded-shell.component';

/** What shows in the frames of other sites. Every address below `/embed` stays there. */
export const embedRoutes = (features: readonly Feature[]): Routes => {
  const conversation = {
    path: ':channelId',
    component: ChannelComponent,
    children: conversationRoutes(features),
  };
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
          data: { chatRoot: FULL },
          children: [conversation],
        },
        {
          path: 'channel',
          component: EmbeddedChannelComponent,
          title: 'Channel',
          data: { chatRoot: CHANNEL, isInlineEmbed: true },
          children: [conversation],
        },
        {
          path: 'channels',
          component: EmbeddedLeftBarComponent,
          title: 'Channels',
          data: { chatRoot: CHANNELS, isInlineEmbed: true },
          // The list stays and marks the chosen chat.
          children: [{ path: ':channelId', children: [{ path: '**', children: [] }] }],
        },
        { path: '**', redirectTo: 'full' },
      ],
    },
  ];
};
