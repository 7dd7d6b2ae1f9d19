import { provideEnvironmentInitializer } from '@angular/core';
import { Routes } from '@angular/router';

import { ChannelComponent } from '@client/chat/conversation/channel.component';
import { conversationRoutes } from '@client/chat/conversation/conversation-routes';
import { Feature, entriesOf } from '@client/core/features/features';
import { featureFlagGuard } from '@client/core/flags/feature-flag.guard';

import { loadAhead } from './load-ahead';
import { Page } from './shell-places';
import { ShellComponent } from './shell.component';

/** The first segments of pages that may not exist yet. They mustn't be taken for chats. */
const neverChats = ['search', 'activity'];

/**
 * Everything that shows inside the shell. The first match wins, so fixed paths stand before `:channelId`,
 * which would match them as well.
 */
export function halvioRoutes(features: readonly Feature[]): Routes {
  return [
    {
      path: '',
      component: ShellComponent,
      // Asks for the first data while the guards still wait.
      providers: [provideEnvironmentInitializer(loadAhead)],
      title: 'Home',
      children: [
        ...entriesOf(features, 'pages').map(routeOf),
        ...neverChats.map((path) => ({ path, redirectTo: '' })),
        { path: ':channelId', component: ChannelComponent, children: conversationRoutes(features) },
      ],
    },
  ];
}

const routeOf = ({ path, title, load, children = [], flags = [] }: Page) => ({
  path,
  title,
  loadComponent: load,
  children: children.map(({ load: loadComponent, ...child }) => ({ ...child, loadComponent })),
  ...(flags.length > 0 && { canActivate: [featureFlagGuard], data: { featureFlag: flags } }),
});
