/*
 * Lists the pending amendments of a connection and carries out accepting, rejecting and retracting
 * them. All three go through run, which marks the amendment as busy, sends the command and moves
 * the focus on success. The list itself isn't edited here: it comes from OrgsFacade, and an
 * answered amendment disappears when the store drops it. Retracting asks for confirmation first.
 */
import { Component, ElementRef, computed, inject, input, signal, viewChild } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { withMarked } from '@client/core/utils/marked-ids';
import { moveFocus } from '@client/core/utils/web/move-focus';
import { ConnectionCommands } from '@client/orgs/org/connections/connection-commands';
import { ShownConnection } from '@client/orgs/org/connections/external-connection';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { ThumbsUp_Fill } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { ExternalConnectionAmendment } from '@common/protocol/connection-records';

import { AmendmentCardComponent } from './amendment-card.component';

/** The proposals that the person can decide about, or take back because they are their own. */
@Component({
  selector: 'halvio-external-connection-amendments',
  imports: [AmendmentCardComponent, ButtonComponent, LoadStateComponent],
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
  /**
   * Ids of the amendments with a command under way or already carried out. It is kept per
   * amendment, so one that is waiting doesn't block the others.
   */
  protected readonly busyIds = signal<ReadonlySet<string>>(new Set());
  /**
   * Required, so reading it before the view exists would throw. It is read only after a command,
   * which starts from the rendered list.
   */
  private readonly area = viewChild.required<ElementRef<HTMLElement>>('area');

  /**
   * Pairs each amendment with whether the current user proposed it. The comparison is by user and
   * not by org, so a colleague's proposal can't be retracted through this flag.
   */
  protected readonly pendingAmendments = computed(() =>
    this.connections.myExternalConnectionAmendments(this.externalConnection().id).map((amendment) => ({
      amendment,
      canRetract: amendment.proposedByUserId === this.currentUserId(),
    })),
  );

  /**
   * The promise can be dropped with void because run catches a failing command itself, so no
   * rejection is left unhandled.
   */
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

  /**
   * The command is sent only from the callback of the dialog. The amendment isn't busy while the
   * question is open; run checks and marks it once the answer is yes.
   */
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

  /** A toast tells how it went. The event that follows takes the proposal away, which stays busy until then. */
  private async run(
    { externalConnectionId, id }: ExternalConnectionAmendment,
    command: (connectionId: string, id: string) => Promise<void>,
  ): Promise<void> {
    // Ignores a second click on the same amendment, also one on another of its buttons: after an
    // accept has begun, a reject for the same id does nothing.
    if (this.busyIds().has(id)) {
      return;
    }
    // Has to come before the await. The mark is then set in the same turn as the check above, and
    // no other click can slip in between.
    this.busyIds.update((ids) => withMarked(ids, [id], true));
    try {
      await command(externalConnectionId, id);
      // Moves the focus to the list, since the buttons go with their proposal. From there the next key reaches the next
      // one.
      moveFocus(this.area().nativeElement);
    } catch {
      // Only a failure takes the mark away, so that the person can try again. After a success it
      // stays, since the proposal may still be listed for a moment and must not be answered twice.
      this.busyIds.update((ids) => withMarked(ids, [id], false));
    }
  }
}
