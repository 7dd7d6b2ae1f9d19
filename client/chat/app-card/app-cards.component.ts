/*
 * Draws the app cards found in one message, in their order, and gives each the name of the
 * integration that sent the message.
 */
import { Component, computed, inject, input } from '@angular/core';

import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { ChatMessage } from '@common/protocol/chat-records';

import { appCardsOf } from './app-card';
import { IntegrationCardBlockComponent } from './integration-card-block.component';

/** The cards of a message that came from an app. */
@Component({
  selector: 'halvio-app-cards',
  imports: [IntegrationCardBlockComponent],
  template: `
    @for (card of cards(); track $index) {
      <halvio-integration-card-block [block]="card" [integrationName]="appName()" />
    }
  `,
})
export class AppCardsComponent {
  readonly message = input.required<ChatMessage>();

  private readonly apps = inject(OrgsFacade).integrationsMap;
  protected readonly cards = computed(() => appCardsOf(this.message()));
  /**
   * Undefined when the map has no integration for the message's id; the card's link then reads
   * "View in source".
   */
  protected readonly appName = computed(() => this.apps().get(this.message().integrationId ?? '')?.name);
}
