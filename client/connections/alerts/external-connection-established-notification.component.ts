/*
 * Shows a card saying that the host org has accepted, with an animation of both orgs and a button
 * that leads to the connection. The event brings only the id; the names come from the connection
 * map of OrgsFacade and follow its changes.
 */
import { Component, computed, inject, input } from '@angular/core';

import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { AlertBaseDirective } from '@client/ui-kit/alerts/alert-base.directive';
import { AlertCardComponent } from '@client/ui-kit/alerts/alert-card.component';

import { ExternalConnectionEstablishedAnimationComponent } from '../invitation/external-connection-established-animation.component';

/** Celebrates with the invited org that the host has accepted. */
@Component({
  selector: 'halvio-external-connection-established-notification',
  imports: [AlertCardComponent, ExternalConnectionEstablishedAnimationComponent],
  template: `
    <vyn-alert-card
      heading="Connection Accepted"
      [text]="
        (connection()?.org?.name ?? '') +
        ' has accepted the connection. Your organizations are now connected in Halvio.'
      "
      action="View connection"
      (acted)="open()"
      (closed)="close()"
    >
      @if (connection(); as connection) {
        @if (connection.externalOrg; as externalOrg) {
          <halvio-external-connection-established-animation
            [hostOrg]="connection.org"
            [externalOrg]="externalOrg"
          />
        }
      }
    </vyn-alert-card>
  `,
})
export class ExternalConnectionEstablishedNotificationComponent extends AlertBaseDirective {
  readonly externalConnectionId = input.required<string>();

  private readonly orgs = inject(OrgsFacade);
  /**
   * Undefined as long as the map doesn't hold the connection. The sentence then starts without a
   * name and the animation is left out, which also needs externalOrg to be set.
   */
  protected readonly connection = computed(() =>
    this.orgs.externalConnectionMap().get(this.externalConnectionId()),
  );

  /**
   * Leads to the connection and takes the card away with the same click, since it has nothing more
   * to offer.
   */
  protected open(): void {
    this.orgs.connections.openExternalConnection(this.externalConnectionId());
    this.close();
  }
}
