import { Service, inject } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';

import type { CallInviteDialogData } from './call-invite-dialog.component';

/** Asks whom to ring into a call, for every window that shows one. */
@Service()
export class CallGuests {
  private readonly dialogs = inject(DialogService);
  private readonly loadedDialogs = inject(LoadedDialogs);

  /** Gives the ids of the chosen people; none if the person cancels. */
  async choose(data: CallInviteDialogData): Promise<readonly string[]> {
    const userIds = await this.loadedDialogs.ask<readonly string[]>(
      () =>
        importAgain(() => import('./call-invite-dialog.component')).then((m) => m.CallInviteDialogComponent),
      { data },
    );
    return userIds ?? [];
  }

  /** Offers to switch to the org of the call, since only people of that org can be invited. */
  offerOrgSwitch(orgName: string, switchOrg: () => void): void {
    void this.dialogs.confirm(
      {
        title: 'Switch Orgs to invite',
        message: `Only members of ${orgName} can be invited to this call. Switch to that org to invite team members.`,
        primaryButton: 'Switch to Org',
        secondaryButton: 'Cancel',
      },
      switchOrg,
    );
  }
}
