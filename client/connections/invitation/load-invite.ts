import { inject } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';

const loadInvite = () =>
  importAgain(() => import('./external-connection-invite.component')).then(
    (m) => m.ExternalConnectionInviteComponent,
  );

/** Gives the function that shows the invitation to a connection over the whole window. */
export function inviteOpener(): (externalConnectionId: string) => void {
  const loaded = inject(LoadedDialogs);
  return (externalConnectionId) =>
    loaded.open(loadInvite, (invite, dialogs) =>
      dialogs.openFullPage(invite, { externalConnectionId, ariaLabel: 'Invitation to connect' }),
    );
}
