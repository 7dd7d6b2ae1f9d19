import { inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { Feature } from '@client/core/features/features';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { importAgain } from '@client/core/utils/async/import-again';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import '@client/orgs/org/org-bus-events';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import '@client/shell/shell-places';
import { Emoji_Fill, Home_Fill, Security_Fill, User_Fill } from '@client/ui-kit/icons';
import { Permission } from '@common/protocol/permission';

import { openAdminPanelOnRequest } from './panel/open-admin-panel';

const mayUpdateOrg = () => inject(AuthFacade).hasPermission(Permission.UpdateOrgDetails)();

/**
 * The panel in which an org is managed: its people, its emoji and, with other features, whatever else belongs to it.
 */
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
    {
      order: 31,
      isShown: mayUpdateOrg,
      list: () => {
        const bus = inject(ServiceBus);
        const org = inject(OrgsFacade).currentOrg();
        return org
          ? [
              {
                id: org.id,
                name: org.name,
                description: 'Go to Organization details',
                logoUrl: org.logoUrl,
                logoVersion: org.logoVersion,
                avatarColor: org.avatarColor,
                run: () => bus.publish('OpenOrgDetails'),
              },
            ]
          : [];
      },
    },
    {
      order: 32,
      name: 'Security',
      icon: Security_Fill,
      description: 'Go to Security page',
      isShown: mayUpdateOrg,
      run: () => inject(ServiceBus).publish('OpenSecurity'),
    },
  ],
  adminPages: [
    {
      order: 10,
      alias: AdminNavAliases.Home,
      isShown: mayUpdateOrg,
      link: { name: 'General', icon: Home_Fill },
      load: () =>
        importAgain(() => import('./general/org-details.component')).then((m) => m.OrgDetailsComponent),
    },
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
      order: 30,
      alias: AdminNavAliases.Security,
      isShown: mayUpdateOrg,
      link: { name: 'Security', icon: Security_Fill },
      load: () =>
        importAgain(() => import('./security/org-security.component')).then((m) => m.OrgSecurityComponent),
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
