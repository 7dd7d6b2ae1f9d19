import { Routes } from '@angular/router';

import { ConnectedAppsReturnPage } from './connected-apps-return.page';
import { IntegrationInstallCompletePage } from './integration-install-complete.page';

/** The pages to which the windows of outside apps return. Anybody can open them, signed in or not. */
export const oauthReturnRoutes: Routes = [
  {
    path: 'integrations/:integrationId',
    component: IntegrationInstallCompletePage,
    title: 'App Installation',
  },
  { path: 'connectedApps', component: ConnectedAppsReturnPage, title: 'Connected Apps' },
];
