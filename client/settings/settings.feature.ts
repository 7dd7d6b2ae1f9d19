import { inject } from '@angular/core';

import { Feature } from '@client/core/features/features';
import { importAgain } from '@client/core/utils/async/import-again';
import '@client/shell/shell-places';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';
import { Emoji_Duotone } from '@client/ui-kit/icons';

function openUserStatus(): void {
  const dialogs = inject(DialogService);
  inject(LoadedDialogs).open(
    () =>
      importAgain(() => import('./status/user-status-dialog.component')).then(
        (m) => m.UserStatusDialogComponent,
      ),
    (dialog) => dialogs.open(dialog, {}),
  );
}

/** What people set for themselves. */
export const settings: Feature = {
  statusCommands: [{ order: 10, name: 'Your status', icon: Emoji_Duotone, run: openUserStatus }],
};
