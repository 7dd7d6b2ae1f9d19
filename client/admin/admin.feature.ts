import { inject } from '@angular/core';

import { ServiceBus } from '@client/core/bus/service-bus';
import { Feature } from '@client/core/features/features';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { importAgain } from '@client/core/utils/async/import-again';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import '@client/orgs/org/org-bus-events';
import '@client/shell/shell-places';
import { Emoji_Fill, User_Fill } from '@client/ui-kit/icons';

import { openAdminPanelOnRequest } from './panel/open-admin-panel';

/** Where an org is managed: its people, its emoji and, with other features, whatever else belongs to it. */
export const admin: Feature = {
  listeners: [{ order: 10, start: openAdminPanelOnRequest }],
  destinations: [
    {
      order: 30,
      name: 'Teammates',
      icon: User_Fill,
      description: 'Go to Teammates page',
      run: () => inject(ServiceBus).publish('OpenTeammates'),
    },
  ],
  adminPages: [
    {
      order: 20,
      alias: AdminNavAliases.Users,
      link: { name: 'Teammates', icon: User_Fill },
      load: () =>
        importAgain(() => import('./teammates/org-teammates-view.component')).then(
          (m) => m.OrgTeammatesViewComponent,
        ),
    },
    {
      order: 21,
      flags: [FeatureFlag.EnableUserGroups],
      alias: AdminNavAliases.UserGroup,
      load: () =>
        importAgain(() => import('./groups/user-group-details.component')).then(
          (m) => m.UserGroupDetailsComponent,
        ),
    },
    {
      order: 80,
      flags: [FeatureFlag.EnableCustomEmojis],
      alias: AdminNavAliases.Emojis,
      link: { name: 'Emojis', icon: Emoji_Fill },
      load: () =>
        importAgain(() => import('./emojis/org-custom-emojis.component')).then(
          (m) => m.OrgCustomEmojisComponent,
        ),
    },
  ],
};
