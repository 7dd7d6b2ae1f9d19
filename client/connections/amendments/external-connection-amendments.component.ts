import { Component, computed, inject, input, signal } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ExternalConnectionAmendment } from '@client/core/records/connection-records';
import { ConnectionCommands } from '@client/orgs/org/connections/connection-commands';
import { ShownConnection } from '@client/orgs/org/connections/external-connection';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { IconComponent, ThumbsUp_Fill } from '@client/ui-kit/icons';

import { AmendmentCardComponent } from './amendment-card.component';

/** The proposals that the person can decide about, or take back because they are their own. */
@Component({
  selector: 'halvio-external-connection-amendments',
  imports: [AmendmentCardComponent, ButtonComponent, IconComponent],
  templateUrl: './external-connection-amendments.component.html',
  styleUrls: ['../section.scss', './external-connection-amendments.component.scss'],
})
export class ExternalConnectionAmendmentsComponent {
  readonly externalConnection = input.required<ShownConnection>();
  readonly rightSideBuffer = input.required<number>();

  private readonly connections = inject(OrgsFacade).connections;
  private readonly commands = inject(ConnectionCommands);
  private readonly dialogs = inject(DialogService);
  private readonly currentUserId = inject(AuthFacade).currentUserId;
  protected readonly icons = { ThumbsUp_Fill };
  protected readonly busyId = signal<string | undefined>(undefined);

  protected readonly pendingAmendments = computed(() =>
    this.connections.myExternalConnectionAmendments(this.externalConnection().id).map((amendment) => ({
      amendment,
      canRetract: amendment.proposedByUserId === this.currentUserId(),
    })),
  );

  protected handleAccept(amendment: ExternalConnectionAmendment): void {
    void this.run(amendment, (connectionId, id) =>
      this.commands.acceptExternalConnectionAmendment(connectionId, id),
    );
  }

  protected handleReject(amendment: ExternalConnectionAmendment): void {
    void this.run(amendment, (connectionId, id) =>
      this.commands.rejectExternalConnectionAmendment(connectionId, id),
    );
  }

  protected handleRetract(amendment: ExternalConnectionAmendment): void {
    void this.dialogs.confirm(
      {
        title: 'Retract Amendment',
        message: 'Are you sure you want to retract this amendment?',
        dangerButton: 'Retract',
      },
      () =>
        void this.run(amendment, (connectionId, id) =>
          this.commands.retractExternalConnectionAmendment(connectionId, id),
        ),
    );
  }

  /** A toast tells how it went. The list changes with the event that follows. */
  private async run(
    { externalConnectionId, id }: ExternalConnectionAmendment,
    command: (connectionId: string, id: string) => Promise<void>,
  ): Promise<void> {
    this.busyId.set(id);
    await command(externalConnectionId, id).catch(() => undefined);
    this.busyId.update((busyId) => (busyId === id ? undefined : busyId));
  }
}
