/*
 * Lists the settings of a connection, marks those with an open amendment and lets the person
 * delete the connection. The rows come from the shared list of settings, while the amendments are
 * looked up by the connection's id. Deleting goes through a confirmation and then the command; the
 * parent learns of success through an output and has to leave the page itself if it wants to.
 */
import { Component, computed, inject, input, output } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ConnectionCommands } from '@client/orgs/org/connections/connection-commands';
import { ShownConnection } from '@client/orgs/org/connections/external-connection';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { IconComponent, Leave_Fill } from '@client/ui-kit/icons';
import { ExternalConnectionStatus } from '@common/protocol/org-records';

import { ConnectionSettingRowComponent } from './connection-setting-row.component';
import { CONNECTION_SETTINGS } from './connection-settings';

/** What two orgs have agreed on, with the way out of their connection. */
@Component({
  selector: 'halvio-external-connection-settings',
  imports: [ButtonComponent, ConnectionSettingRowComponent, IconComponent],
  templateUrl: './external-connection-settings.component.html',
  styleUrls: ['../section.scss', './external-connection-settings.component.scss'],
})
export class ExternalConnectionSettingsComponent {
  readonly externalConnection = input.required<ShownConnection>();
  readonly rightSideBuffer = input.required<number>();
  /**
   * Emitted after the service has confirmed the deletion, not when the dialog is accepted.
   */
  readonly connectionDeleted = output();

  private readonly connections = inject(OrgsFacade).connections;
  private readonly commands = inject(ConnectionCommands);
  private readonly dialogs = inject(DialogService);
  private readonly currentOrgId = inject(AuthFacade).currentOrgId;
  protected readonly icons = { Leave_Fill };
  protected readonly settings = CONNECTION_SETTINGS;

  /** Not before an org has taken part: an invitation to the person can still go to any of theirs. */
  protected readonly canLeave = computed(() => {
    // Both conditions must hold: the connection is active or pending, and the current org is one
    // of its two sides. A pending invitation whose external org isn't the current one therefore
    // offers no deletion to the invited person.
    const { connectionStatus, orgId, externalOrgId } = this.externalConnection();
    const { Active, Pending } = ExternalConnectionStatus;
    return (
      (connectionStatus === Active || connectionStatus === Pending) &&
      [orgId, externalOrgId].includes(this.currentOrgId())
    );
  });
  /** The settings about which this person has something to decide or to take back. */
  protected readonly amended = computed(
    () =>
      new Set(
        this.connections
          .myExternalConnectionAmendments(this.externalConnection().id)
          .flatMap(({ amendmentData: data }) =>
            data.type === 'ChangeSettingsAmendmentData' ? data.changes.map(({ setting }) => setting) : [],
          ),
      ),
  );

  /**
   * The connection is read once, before the dialog opens, so the id that gets deleted is the one
   * the message was about, even if the input changes meanwhile.
   */
  protected handleDelete(): void {
    const { id, orgId, org, externalOrg } = this.externalConnection();
    // The message names the opposite side: if our org is orgId, that is the external org,
    // otherwise it is org. An external org without a record is worded as "this org".
    const otherOrg = orgId === this.currentOrgId() ? externalOrg : org;
    void this.dialogs.confirm(
      {
        title: 'Delete Connection',
        message: `Are you sure you want to delete the connection to ${otherOrg?.name ?? 'this org'}? This action cannot be undone.`,
        dangerButton: 'Delete',
      },
      () =>
        this.commands.deleteExternalConnection(id).then(
          () => this.connectionDeleted.emit(),
          // A toast has told of the failure.
          () => undefined,
        ),
    );
  }
}
