import { inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { Feature } from '@client/core/features/features';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { importAgain } from '@client/core/utils/async/import-again';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import { SlashCommand_Fill } from '@client/ui-kit/icons';
import { Permission } from '@common/protocol/permission';

const mayManage = () => inject(AuthFacade).hasPermission(Permission.IntegrationCreate)();

/** The apps with which an org connects its chats to other systems. */
export const apps: Feature = {
  adminPages: [
    {
      order: 50,
      flags: [FeatureFlag.EnableIntegrations],
      alias: AdminNavAliases.Integrations,
      isShown: mayManage,
      link: { name: 'Apps', icon: SlashCommand_Fill },
      load: () =>
        importAgain(() => import('./org-integrations.component')).then((m) => m.OrgIntegrationsComponent),
    },
    {
      order: 51,
      flags: [FeatureFlag.EnableIntegrations],
      alias: AdminNavAliases.Integration,
      isShown: mayManage,
      load: () =>
        importAgain(() => import('./details/integration-details.component')).then(
          (m) => m.IntegrationDetailsComponent,
        ),
    },
  ],
};
