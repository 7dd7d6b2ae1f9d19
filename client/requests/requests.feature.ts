/*
 * Adds a tray command that shows how many requests are waiting and opens their dialog.
 */
import { inject } from '@angular/core';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { Feature } from '@client/core/features/features';
import { importAgain } from '@client/core/utils/async/import-again';
import '@client/shell/shell-places';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';
import { Request_Duotone } from '@client/ui-kit/icons';

/** Requests for roles, which members send to the people who may give them. */
export const requests: Feature = {
  trayCommands: [
    {
      order: 70,
      name: 'Requests',
      icon: Request_Duotone,
      // Calls inject, so it must run in an injection context, as must run below. Reading the
      // signal keeps the count current.
      badge: () => inject(HalvioDataState).halvioRequests().length,
      // The dialog's code is imported only when the command is run.
      run: () =>
        inject(LoadedDialogs).open(
          () =>
            importAgain(() => import('./halvio-requests-dialog.component')).then(
              (m) => m.HalvioRequestsDialogComponent,
            ),
          (dialog, dialogs) => dialogs.openBAM(dialog),
        ),
    },
  ],
};
