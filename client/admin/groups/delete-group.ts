import { inject } from '@angular/core';

import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { UserGroup } from '@common/protocol/people-records';

/** Gives the command that deletes a group after a question. Call it in a field. */
export function groupDeletion(): (group: UserGroup) => void {
  const dialogs = inject(DialogService);
  const groups = inject(UserGroupsFacade);
  return ({ id, name }) =>
    void dialogs.confirm(
      {
        title: 'Delete Group',
        message: `Are you sure you want to delete "${name}"? Members will not be removed from your organization.`,
        dangerButton: 'Delete',
      },
      // A toast tells of a failure.
      () => void groups.deleteGroup(id).catch(() => undefined),
    );
}
