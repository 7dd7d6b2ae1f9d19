/*
 * Shows a card about an invitation in one of its stages and opens that invitation on a click. The
 * wording comes from invitationText and is computed again when the connection changes. Besides the
 * two ways by hand, the card closes by itself when the invitation no longer needs attention or is
 * already being shown.
 */
import { Component, computed, effect, inject, input } from '@angular/core';

import { ConnectionInvitationAlert } from '@client/orgs/org/org-bus-events';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { AlertBaseDirective } from '@client/ui-kit/alerts/alert-base.directive';
import { AlertCardComponent } from '@client/ui-kit/alerts/alert-card.component';
import { ExternalConnection_Fill, IconComponent } from '@client/ui-kit/icons';

import { inviteOpener } from '../invitation/load-invite';
import { ShownInvite } from '../invitation/shown-invite';
import { invitationText } from './card-texts';
import { closeWhenAnswered } from './close-when-answered';

/** Tells somebody that an invitation to connect waits for them. */
@Component({
  selector: 'halvio-external-connection-invite-notification',
  imports: [AlertCardComponent, IconComponent],
  template: `
    <vyn-alert-card
      [heading]="text().heading"
      [text]="text().text"
      [action]="text().action"
      (acted)="open()"
      (closed)="close()"
    >
      <vyn-icon class="icon-callout large-callout icon-callout-blue" [icon]="icons.ExternalConnection_Fill" />
    </vyn-alert-card>
  `,
})
export class ExternalConnectionInviteNotificationComponent extends AlertBaseDirective {
  readonly externalConnectionId = input.required<string>();
  readonly messageType = input.required<ConnectionInvitationAlert['messageType']>();
  readonly recipientName = input<string>();

  private readonly orgs = inject(OrgsFacade);
  private readonly shownInvite = inject(ShownInvite).externalConnectionId;
  /**
   * Created in a field initializer, where Angular still allows inject, and kept for the later
   * click, where it no longer does.
   */
  private readonly openInvite = inviteOpener();
  protected readonly icons = { ExternalConnection_Fill };
  protected readonly text = computed(() =>
    invitationText(
      this.messageType(),
      this.orgs.externalConnectionMap().get(this.externalConnectionId()),
      this.recipientName(),
    ),
  );

  constructor() {
    super();
    // Must be called in the constructor, as it uses inject and effect. It closes the card only
    // after the connection has been seen among those needing attention, so a card that comes
    // before its connection isn't closed at once.
    closeWhenAnswered(this.externalConnectionId, () => this.close());
    // Whoever has this invitation in front of them, however it was opened, needs no card about it.
    // Another invitation being shown leaves the card alone.
    effect(() => {
      if (this.shownInvite() === this.externalConnectionId()) {
        this.close();
      }
    });
  }

  protected open(): void {
    this.openInvite(this.externalConnectionId());
    this.close();
  }
}
