import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { ServiceBus } from '@client/core/bus/service-bus';
import { Feature } from '@client/core/features/features';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { importAgain } from '@client/core/utils/async/import-again';
import { AccountSettingsPage } from '@client/orgs/account-settings-events';
import '@client/shell/shell-places';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';
import { Emoji_Duotone, User_Outline } from '@client/ui-kit/icons';

const loadUserStatus = () =>
  importAgain(() => import('./status/user-status-dialog.component')).then((m) => m.UserStatusDialogComponent);
const openUserStatus = () => void inject(LoadedDialogs).ask(loadUserStatus);

/** Gives the function that opens the account settings on a page. */
function accountSettings(): (initialPage: AccountSettingsPage) => void {
  const loaded = inject(LoadedDialogs);
  return (initialPage) =>
    loaded.open(
      () =>
        importAgain(() => import('./account/account-settings.component')).then(
          (m) => m.AccountSettingsComponent,
        ),
      (dialog, dialogs) => dialogs.openBAM(dialog, { initialPage }),
    );
}

function openAccountSettingsOnRequest(): void {
  const open = accountSettings();
  inject(ServiceBus)
    .on('OpenAccountSettings')
    .pipe(takeUntilDestroyed())
    .subscribe(({ page }) => open(page));
}

/** The account settings, and the person's status. */
export const settings: Feature = {
  accountCommands: [
    { order: 10, name: 'Account settings', icon: User_Outline, run: () => accountSettings()('details') },
  ],
  listeners: [
    { order: 20, start: openAccountSettingsOnRequest },
    { order: 21, start: () => inject(LoadedDialogs).prepare(loadUserStatus) },
  ],
  settingsPages: [
    {
      order: 10,
      id: 'details',
      name: 'Details',
      load: () =>
        importAgain(() => import('./account/details/account-details.component')).then(
          (m) => m.AccountDetailsComponent,
        ),
    },
    {
      order: 30,
      id: 'security',
      name: 'Security',
      load: () =>
        importAgain(() => import('./account/security/account-security.component')).then(
          (m) => m.AccountSecurityComponent,
        ),
    },
    {
      order: 60,
      flags: [FeatureFlag.EnableConnectedApps],
      id: 'connected-apps',
      name: 'Connected apps',
      load: () =>
        importAgain(() => import('./account/apps/account-connected-apps.component')).then(
          (m) => m.AccountConnectedAppsComponent,
        ),
    },
  ],
  statusCommands: [{ order: 10, name: 'Your status', icon: Emoji_Duotone, run: openUserStatus }],
};
