/*
 * Presents one proposed amendment as an entry with icon, heading, proposer and content. The type
 * of amendmentData decides between two forms: changed settings become sentences, added members
 * become a list of persons. The changes and addedUserIds signals split the two, and the rest
 * builds on them, so for either form the other part stays empty. Connection and users come from
 * OrgsFacade and may arrive after the amendment.
 */
import { Component, computed, inject, input } from '@angular/core';

import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { Notification_Fill, Settings_Filled } from '@client/ui-kit/icons';
import { ExternalConnectionAmendment } from '@common/protocol/connection-records';

import { ConnectionEntryComponent } from '../connection-entry.component';
import { proposedByLine } from '../connection-lines';
import { ExternalPersonComponent } from '../members/external-person.component';
import { CONNECTION_SETTINGS } from '../settings/connection-settings';
import { ExternalConnectionSettingText } from '../settings/external-connection-setting-text';

/** What one org proposes to the other: other settings, or more people. */
@Component({
  selector: 'halvio-amendment-card',
  imports: [ConnectionEntryComponent, ExternalPersonComponent],
  template: `
    <halvio-connection-entry
      [icon]="look().icon"
      [color]="look().color"
      [heading]="look().heading"
      [line]="line()"
    >
      @for (sentence of sentences(); track $index) {
        <span>{{ sentence }}</span>
      }
      @for (person of people(); track person.id) {
        <halvio-external-person [user]="person" [isSmall]="true" />
      }
    </halvio-connection-entry>
  `,
})
export class AmendmentCardComponent {
  readonly amendment = input.required<ExternalConnectionAmendment>();

  private readonly orgs = inject(OrgsFacade);
  private readonly connection = computed(() =>
    this.orgs.externalConnectionMap().get(this.amendment().externalConnectionId),
  );
  protected readonly line = computed(() => proposedByLine(this.connection(), this.amendment()));

  /**
   * Undefined means that the amendment isn't about settings, and look depends on that difference.
   * An empty list of changes would still count as settings.
   */
  private readonly changes = computed(() => {
    const { amendmentData: data } = this.amendment();
    return data.type === 'ChangeSettingsAmendmentData' ? data.changes : undefined;
  });
  /**
   * A set serves both the heading, by its size, and the filter of people, by its lookup. An id
   * given twice counts once.
   */
  private readonly addedUserIds = computed(() => {
    const { amendmentData: data } = this.amendment();
    return new Set(data.type === 'ChangeMembershipAmendmentData' ? data.addedUserIds : []);
  });

  protected readonly look = computed(() => {
    const changes = this.changes();
    if (!changes) {
      const heading = `${this.addedUserIds().size} users requested`;
      return { icon: Notification_Fill, color: 'orange', heading };
    }
    // A single change borrows icon and title from its setting. With several changes this stays
    // undefined, no setting matches, and the general icon stands beside the number: three changes
    // give "3 settings changed".
    const only = changes.length === 1 ? changes[0]?.setting : undefined;
    const setting = CONNECTION_SETTINGS.find(({ setting }) => setting === only);
    return {
      icon: setting?.icon ?? Settings_Filled,
      color: 'neutral',
      heading: setting?.title ?? `${changes.length} settings changed`,
    };
  });
  /**
   * Waits for the connection, since the descriptions are worded for it. Until then the card has
   * its heading but no sentences.
   */
  protected readonly sentences = computed(() => {
    const connection = this.connection();
    return connection
      ? (this.changes() ?? []).map((change) =>
          ExternalConnectionSettingText.getSettingChangedDescription(change, connection),
        )
      : [];
  });
  /**
   * Goes through the loaded external users and keeps those asked for, so the order is that of the
   * loaded list and not of the proposal. The heading counts ids instead: with four requested and
   * one not loaded yet, it says 4 above three persons.
   */
  protected readonly people = computed(() =>
    this.orgs.connections.details
      .of(this.amendment().externalConnectionId)
      .externalUsers.entities.filter(({ id }) => this.addedUserIds().has(id)),
  );
}
