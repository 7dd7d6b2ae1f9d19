import { inject } from '@angular/core';
import { Router } from '@angular/router';

import { Feature } from '@client/core/features/features';
import { importAgain } from '@client/core/utils/async/import-again';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import '@client/shell/shell-places';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';
import { MultipleOrganizations_Fill, Notification_Outline } from '@client/ui-kit/icons';

function openGlobalNotifications(): void {
  void inject(LoadedDialogs).ask(
    () =>
      importAgain(() => import('./notifications/global-notification-settings-dialog.component')).then(
        (m) => m.GlobalNotificationSettingsDialogComponent,
      ),
    { data: { primaryButton: 'Done' }, width: '680px' },
  );
}

/** The person's preferences, and the list of their orgs. */
export const preferences: Feature = {
  pages: [
    {
      order: 80,
      path: 'organizations',
      title: 'My Organizations',
      load: () =>
        importAgain(() => import('./organizations/my-orgs.component')).then((m) => m.MyOrgsComponent),
    },
  ],
  destinations: [
    {
      order: 15,
      name: 'All Organizations',
      description: 'Go to All Organizations page',
      icon: MultipleOrganizations_Fill,
      isShown: () => inject(OrgsFacade).orgs().length > 1,
      run: () => void inject(Router).navigate(['/organizations']),
    },
  ],
  settingsPages: [
    {
      order: 20,
      id: 'preferences',
      name: 'Preferences',
      load: () =>
        importAgain(() => import('./preferences/account-preferences.component')).then(
          (m) => m.AccountPreferencesComponent,
        ),
    },
    {
      order: 40,
      id: 'appearance',
      name: 'Appearance',
      load: () =>
        importAgain(() => import('./appearance/account-appearance.component')).then(
          (m) => m.AccountAppearanceComponent,
        ),
    },
  ],
  notificationCommands: [
    { order: 10, name: 'Halvio notifications', icon: Notification_Outline, run: openGlobalNotifications },
  ],
};
