/*
 * Shows a card about a change that the other org has made, proposed or rejected, and leads to the
 * connection on a click. Text and heading follow from the message type and the name of the other
 * org. Only a card about a proposal goes away by itself once it is answered; the others are news
 * and stay until somebody closes them or follows them.
 */
import { Component, computed, inject, input } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ConnectionChangeAlert } from '@client/orgs/org/org-bus-events';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { AlertBaseDirective } from '@client/ui-kit/alerts/alert-base.directive';
import { AlertCardComponent } from '@client/ui-kit/alerts/alert-card.component';

import { changeText } from './card-texts';
import { closeWhenAnswered } from './close-when-answered';

/** Tells those who manage a connection what the other org has done to it. */
@Component({
  selector: 'halvio-external-connection-notification',
  imports: [AlertCardComponent],
  template: `
    <vyn-alert-card
      [heading]="text().heading"
      [text]="text().text"
      [action]="text().action"
      (acted)="open()"
      (closed)="close()"
    />
  `,
})
export class ExternalConnectionNotificationComponent extends AlertBaseDirective {
  readonly externalConnectionId = input.required<string>();
  readonly messageType = input.required<ConnectionChangeAlert['messageType']>();

  private readonly orgs = inject(OrgsFacade);
  private readonly currentOrgId = inject(AuthFacade).currentOrgId;
  protected readonly text = computed(() => {
    const connection = this.orgs.externalConnectionMap().get(this.externalConnectionId());
    // A connection holds both orgs, and the one to name is the one that isn't ours. If orgId is
    // the current org, that is externalOrg; otherwise we are the invited side and it is org. While
    // the connection is unknown, the name stays empty.
    const otherOrg = connection?.orgId === this.currentOrgId() ? connection?.externalOrg : connection?.org;
    return changeText(this.messageType(), otherOrg?.name ?? '');
  });

  constructor() {
    super();
    // Gives the id for a proposal only. For news it is undefined, which matches no waiting
    // connection, so closeWhenAnswered never sees it waiting and never closes the card.
    const proposing = computed(() =>
      this.messageType() === 'external-connection-amendment-proposed'
        ? this.externalConnectionId()
        : undefined,
    );
    closeWhenAnswered(proposing, () => this.close());
  }

  protected open(): void {
    this.orgs.connections.openExternalConnection(this.externalConnectionId());
    this.close();
  }
}
