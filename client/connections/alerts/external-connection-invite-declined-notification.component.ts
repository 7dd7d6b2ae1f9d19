/*
 * Shows a card with the news that an org has declined. It offers no action, so closing is all that
 * can be done with it.
 */
import { Component, input } from '@angular/core';

import { AlertBaseDirective } from '@client/ui-kit/alerts/alert-base.directive';
import { AlertCardComponent } from '@client/ui-kit/alerts/alert-card.component';
import { ExternalConnection_Fill, IconComponent } from '@client/ui-kit/icons';

/** Tells whoever has invited an org that it doesn't want to connect. */
@Component({
  selector: 'halvio-external-connection-invite-declined-notification',
  imports: [AlertCardComponent, IconComponent],
  template: `
    <vyn-alert-card
      heading="Connection Update"
      [text]="orgName() + ' has declined the connection.'"
      (closed)="close()"
    >
      <vyn-icon class="icon-callout large-callout icon-callout-blue" [icon]="icons.ExternalConnection_Fill" />
    </vyn-alert-card>
  `,
})
export class ExternalConnectionInviteDeclinedNotificationComponent extends AlertBaseDirective {
  /**
   * Comes along with the event instead of being looked up by id, so the text doesn't depend on the
   * connection still being in the map.
   */
  readonly orgName = input.required<string>();

  protected readonly icons = { ExternalConnection_Fill };
}
