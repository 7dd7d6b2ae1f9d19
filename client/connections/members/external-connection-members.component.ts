import { Component, computed, inject, input, output } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ConnectionCommands } from '@client/orgs/org/connections/connection-commands';
import { ShownConnection, externalUserName } from '@client/orgs/org/connections/external-connection';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { Delete_Duotone, Plus } from '@client/ui-kit/icons';
import { ExternalConnectionGroupsThatCanJoin } from '@common/protocol/org-records';
import { Permission } from '@common/protocol/permission';

import { PersonRow } from './external-people';
import { PeopleTableComponent } from './people-table.component';
import { proposedUserIds } from './proposed-user-ids';

interface Row extends PersonRow {
  /** Missing where everybody of the org takes part. */
  readonly membershipId?: string;
}

const REMOVAL = [{ name: 'delete', label: 'Delete Membership', icon: Delete_Duotone }];

/** Who of the invited org takes part in a connection. */
@Component({
  selector: 'halvio-external-connection-members',
  imports: [ButtonComponent, PeopleTableComponent],
  template: `
    <halvio-people-table
      label="External Members"
      [people]="people()"
      [connection]="externalConnection()"
      [rightSideBuffer]="rightSideBuffer()"
      [actions]="canDeleteMemberships() && !takesAll() ? removal : []"
      [zeroState]="zeroState"
      (handleAction)="handleDeleteMembership($event.item)"
    >
      @if (hasPendingMembers()) {
        <span class="vyn-badge vyn-pending-badge">Pending amendment</span>
      }
      @if (canAddMemberships() && !takesAll()) {
        <button class="vyn-button vyn-primary" [icon]="icons.Plus" (click)="goToAddMembers.emit()">
          Add members
        </button>
      }
    </halvio-people-table>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
      min-height: 0;
    }
  `,
})
export class ExternalConnectionMembersComponent {
  readonly externalConnection = input.required<ShownConnection>();
  readonly rightSideBuffer = input.required<number>();
  readonly goToAddMembers = output();

  private readonly connections = inject(OrgsFacade).connections;
  private readonly commands = inject(ConnectionCommands);
  private readonly dialogs = inject(DialogService);
  private readonly auth = inject(AuthFacade);
  protected readonly canAddMemberships = this.auth.hasPermission(
    Permission.CreateExternalConnectionMembership,
  );
  protected readonly canDeleteMemberships = this.auth.hasPermission(
    Permission.DeleteExternalConnectionMembership,
  );
  protected readonly icons = { Plus };
  protected readonly removal = REMOVAL;
  protected readonly zeroState = {
    title: 'Invite Teammates to Join',
    description: 'This connection is empty for now. Add teammates to start working together.',
  };

  private readonly id = computed(() => this.externalConnection().id);
  private readonly details = computed(() => this.connections.details.of(this.id()));
  protected readonly takesAll = computed(
    () => this.externalConnection().groupsThatCanJoin === ExternalConnectionGroupsThatCanJoin.Everyone,
  );
  protected readonly people = computed((): readonly Row[] => {
    const connection = this.externalConnection();
    return this.takesAll()
      ? this.details().externalUsers.entities.map((user) => ({
          ...user,
          displayName: externalUserName(user, connection),
        }))
      : this.connections.externalConnectionMembers(connection.id);
  });
  protected readonly hasPendingMembers = computed(
    () => proposedUserIds(this.details().amendments.entities).size > 0,
  );

  protected handleDeleteMembership({ displayName, membershipId }: Row): void {
    if (membershipId) {
      void this.dialogs.confirm(
        {
          title: 'Remove External Member',
          message: `Are you sure you want to remove ${displayName} from this connection?`,
          dangerButton: 'Remove',
        },
        () =>
          // A toast tells of a failure.
          this.commands.deleteExternalConnectionMembership(this.id(), membershipId).catch(() => undefined),
      );
    }
  }
}
