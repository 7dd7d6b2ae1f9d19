import { inject } from '@angular/core';

import { Feature } from '@client/core/features/features';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { importAgain } from '@client/core/utils/async/import-again';
import '@client/shell/shell-places';
import { Activity_Outline } from '@client/ui-kit/icons';

import { ActivitySummaryFacade } from './activity-summary.facade';

const loadPane = () =>
  importAgain(() => import('./pane/activity-message-pane.component')).then(
    (m) => m.ActivityMessagePaneComponent,
  );

/** What others did that concerns the person, in one place. */
export const activity: Feature = {
  pages: [
    {
      order: 20,
      path: 'activity',
      title: 'Activity',
      flags: [FeatureFlag.EnableActivity],
      load: () => importAgain(() => import('./page/activity.component')).then((m) => m.ActivityComponent),
      children: [
        { path: ':channelId/threads/:threadId/messages/:messageId', load: loadPane },
        { path: ':channelId/messages/:messageId', load: loadPane },
      ],
      link: {
        name: 'Activity',
        icon: Activity_Outline,
        badge: () => inject(ActivitySummaryFacade).badgeText(),
      },
    },
  ],
};
