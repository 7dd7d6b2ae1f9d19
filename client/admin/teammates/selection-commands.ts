import { inject } from '@angular/core';

import { DownloadUtils } from '@client/core/files/download-utils';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { StringUtils } from '@client/core/utils/string-utils';
import { isPending } from '@client/orgs/users/org-user';
import { UserAdministration } from '@client/orgs/users/user-administration';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { Copy_Outline, Delete_Outline, Upload } from '@client/ui-kit/icons';
import { TableSelectionAction } from '@client/ui-kit/table/table-config';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

import { AddToGroupsDialogComponent } from '../groups/adding/add-to-groups-dialog.component';
import {
  CONNECTED_ELSEWHERE,
  NO_WELCOME_TO_CONNECTED,
  TeammateCommands,
  WELCOME_IS_FOR_PENDING,
} from './teammate-commands';
import { TeammateRow } from './teammate-rows';
import { teammatesCsv } from './teammates-csv';

type Rows = readonly TeammateRow[];

const hasConnected = (rows: Rows) => rows.some(({ isConnectedUser }) => isConnectedUser);

/** The commands for all selected people at once, who stay in the order in which they were selected. */
export class SelectionCommands {
  private readonly administration = inject(UserAdministration);
  private readonly dialogs = inject(DialogService);
  private readonly toasts = inject(NotificationService);
  private readonly hasGroups = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableUserGroups);

  constructor(
    private readonly commands: TeammateCommands,
    private readonly clearSelection: () => void,
  ) {}

  readonly actions: readonly TableSelectionAction<TeammateRow>[] = [
    { name: 'addToGroup', label: 'Add to group', isVisible: () => this.hasGroups() },
    {
      name: 'sendWelcomeEmails',
      label: 'Send welcome email',
      disabled: (rows) => this.commands.isBusy(rows) || hasConnected(rows) || !rows.every(isPending),
      disabledTooltip: (rows) =>
        hasConnected(rows) ? NO_WELCOME_TO_CONNECTED : rows.every(isPending) ? '' : WELCOME_IS_FOR_PENDING,
    },
    { name: 'copyEmails', label: 'Copy email addresses', icon: Copy_Outline, iconOnly: true },
    { name: 'export', label: 'Export', icon: Upload, iconOnly: true },
    {
      name: 'delete',
      label: 'Delete',
      icon: Delete_Outline,
      iconOnly: true,
      disabled: (rows) =>
        this.commands.isBusy(rows) || hasConnected(rows) || this.commands.ownerObstacle(rows) !== '',
      disabledTooltip: (rows) =>
        hasConnected(rows) ? CONNECTED_ELSEWHERE : this.commands.ownerObstacle(rows),
    },
  ];

  run(action: string, rows: Rows): void {
    switch (action) {
      case 'addToGroup':
        return this.addToGroup(rows);
      case 'sendWelcomeEmails':
        return this.sendWelcomeEmails(rows);
      case 'copyEmails':
        return void this.copyEmails(rows);
      case 'export':
        return this.export(rows);
      case 'delete':
        return this.delete(rows);
    }
  }

  private addToGroup(users: Rows): void {
    void this.dialogs.open(AddToGroupsDialogComponent, { data: { users } }, this.clearSelection);
  }

  private sendWelcomeEmails(rows: Rows): void {
    const guests = rows.filter(({ isGuestUser }) => isGuestUser).length;
    const noun = guests === 0 ? 'teammate' : guests === rows.length ? 'guest' : 'user';
    const question = {
      title: `Send Welcome ${rows.length === 1 ? 'Email' : 'Emails'}`,
      message: `Are you sure you want to send a welcome email to ${StringUtils.count(rows.length, noun)}?`,
      primaryButton: 'Send',
    };
    this.ask(question, rows, (ids) => this.administration.sendWelcomeEmails(ids));
  }

  private delete(rows: Rows): void {
    const question = {
      title: `Delete ${rows.length === 1 ? 'Teammate' : 'Teammates'}`,
      message: `Are you sure you want to remove ${StringUtils.count(rows.length, 'teammate')} from your team?`,
      dangerButton: 'Delete',
    };
    this.ask(question, rows, (ids) => this.administration.deleteUsers(ids));
  }

  private async copyEmails(rows: Rows): Promise<void> {
    const emails = rows.flatMap(({ email }) => email || []);
    if (!emails.length) {
      return;
    }
    try {
      await navigator.clipboard.writeText(emails.join(', '));
      this.toasts.showSuccess(
        `Copied ${StringUtils.count(emails.length, 'email address', 'email addresses')}`,
      );
    } catch {
      this.toasts.showError('Failed to copy email addresses');
    }
  }

  private export(rows: Rows): void {
    DownloadUtils.downloadTextFile('teammates.csv', teammatesCsv(rows), 'text/csv;charset=utf-8');
    this.toasts.showSuccess(`Exported ${StringUtils.count(rows.length, 'teammate')}`);
  }

  private ask(
    question: Parameters<DialogService['confirm']>[0],
    rows: Rows,
    command: (userIds: readonly string[]) => Promise<void>,
  ): void {
    void this.dialogs.confirm(question, () =>
      this.commands.run(rows, () => command(rows.map(({ id }) => id)), this.clearSelection),
    );
  }
}
