/*
 * Shows a single connection, chosen by its id, and works out which sections of it are listed. An
 * effect requests the data whenever the id changes or the connection turns active or stops being
 * so; the result of that call is ignored, and what is shown comes from the map that OrgsFacade
 * holds. Title line, status, sections and member count are all derived from that map entry, so
 * they follow it without further calls. A second effect leaves the page once a connection that was
 * present disappears from the map.
 */
import { Component, computed, effect, inject, input, linkedSignal, untracked } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BasePageComponent } from '@client/core/facade/base-page.component';
import { AdminNavigation } from '@client/orgs/admin/admin-navigation';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import { DetailPageComponent, DetailSection } from '@client/orgs/admin/detail-page.component';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { OrgLogoComponent } from '@client/ui-kit/avatar/org-logo.component';
import { Activity_Fill, Settings_Filled, ThumbsUp_Fill, User_Fill } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { ExternalConnectionGroupsThatCanJoin, ExternalConnectionStatus } from '@common/protocol/org-records';

import { ExternalConnectionActivityComponent } from '../activity/external-connection-activity.component';
import { ExternalConnectionAmendmentsComponent } from '../amendments/external-connection-amendments.component';
import { invitedOrgOf } from '../invited-org';
import { ExternalConnectionAddMembersComponent } from '../members/external-connection-add-members.component';
import { ExternalConnectionMembersComponent } from '../members/external-connection-members.component';
import { ExternalConnectionSettingsComponent } from '../settings/external-connection-settings.component';

export const ExternalConnectionNavAliases = {
  Settings: 'settings',
  Amendments: 'amendments',
  Activity: 'activity',
  Members: 'members',
  AddMembers: 'add-members',
} as const;

/** The page of one connection. */
@Component({
  selector: 'halvio-external-connection',
  imports: [
    DetailPageComponent,
    ExternalConnectionActivityComponent,
    ExternalConnectionAddMembersComponent,
    ExternalConnectionAmendmentsComponent,
    ExternalConnectionMembersComponent,
    ExternalConnectionSettingsComponent,
    MatTooltip,
    OrgLogoComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './external-connection.component.html',
  styleUrl: './external-connection.component.scss',
})
export class ExternalConnectionComponent extends BasePageComponent {
  readonly externalConnectionId = input<string>('');
  /** Pixels up to the window's edge, where scroll bars stand. */
  readonly rightSideBuffer = input.required<number>();

  private readonly orgs = inject(OrgsFacade);
  private readonly connections = this.orgs.connections;
  private readonly navigation = inject(AdminNavigation);
  private readonly currentOrgId = inject(AuthFacade).currentOrgId;
  protected readonly Section = ExternalConnectionNavAliases;

  /**
   * Undefined while the map has no entry for the id, which covers both a connection that is still
   * loading and one that has gone. The signals below have to cope with that.
   */
  protected readonly connection = computed(() =>
    this.orgs.externalConnectionMap().get(this.externalConnectionId()),
  );
  /**
   * An entry in the map wins over the state of the request, so a connection that is already known
   * shows at once while it is being fetched again.
   */
  protected readonly status = computed(() =>
    this.connection() ? 'there' : this.connections.statusOf(this.externalConnectionId()),
  );
  protected readonly invitedOrg = computed(() => {
    const connection = this.connection();
    return connection && invitedOrgOf(connection);
  });
  /**
   * Being a boolean, it notifies its readers only when the answer flips. Other changes of the
   * connection therefore don't make the loading effect below run again.
   */
  private readonly isActive = computed(
    () => this.connection()?.connectionStatus === ExternalConnectionStatus.Active,
  );
  protected readonly about = computed(() => {
    const connection = this.connection();
    return connection && this.isActive()
      ? `Hosted by ${connection.org.name}`
      : `Initiated by ${connection?.initiatedByUserName}`;
  });

  /** The section that shows. Another connection starts with its settings. */
  protected readonly section = linkedSignal<string, string>({
    source: this.externalConnectionId,
    // Depends on the id alone, so a section picked by the person survives updates of the same
    // connection.
    computation: () => ExternalConnectionNavAliases.Settings,
  });
  /**
   * Settings are listed in any state; amendments and members need an active connection, and the
   * activity needs the current org to be one of the two sides. An active connection of ours thus
   * gets four entries, a pending one of ours two. It reads memberCount, which is declared further
   * down; that works because a computed runs when it is first read, after the fields are set.
   */
  protected readonly sections = computed((): readonly DetailSection[] => {
    const connection = this.connection();
    const isActive = this.isActive();
    const isOurs = [connection?.orgId, connection?.externalOrgId].includes(this.currentOrgId());
    // With no amendments the badge below is undefined rather than "0"; with three it is the text
    // "3".
    const amendments = this.connections.myExternalConnectionAmendments(this.externalConnectionId());
    return [
      { alias: this.Section.Settings, label: 'Connection settings', icon: Settings_Filled },
      ...(isActive
        ? [
            {
              alias: this.Section.Amendments,
              label: 'Amendments',
              icon: ThumbsUp_Fill,
              badge: amendments.length ? String(amendments.length) : undefined,
            },
          ]
        : []),
      ...(isOurs ? [{ alias: this.Section.Activity, label: 'Activity', icon: Activity_Fill }] : []),
      ...(isActive ? [{ alias: this.Section.Members, label: this.memberCount(), icon: User_Fill }] : []),
    ];
  });
  /** The number of people in words, without a figure until all of them are loaded. */
  private readonly memberCount = computed(() => {
    const id = this.externalConnectionId();
    // When everyone may join, the people are the external users loaded with the details; otherwise
    // they are the members listed for this connection. The count has to come from the same source
    // as the rule, or it would be wrong for one of the two cases.
    const takesAll = this.connection()?.groupsThatCanJoin === ExternalConnectionGroupsThatCanJoin.Everyone;
    const people = takesAll
      ? this.connections.details.of(id).externalUsers.entities
      : this.connections.externalConnectionMembers(id);
    // A partly loaded list would give too low a figure, so twelve people read "12 External
    // Members" only once the status is "there".
    const areThere = this.connections.details.peopleStatus(id) === 'there';
    return areThere ? `${people.length} External Members` : 'External Members';
  });

  /**
   * Remembers whether the connection with the present id has ever been in the map, which tells
   * "gone" from "not loaded yet".
   */
  private readonly wasThere = linkedSignal<{ id: string; isThere: boolean }, boolean>({
    source: () => ({ id: this.externalConnectionId(), isThere: this.connection() !== undefined }),
    // With id "a" loaded the value is true, and it stays true when "a" vanishes, since the
    // previous id matches. Moving on to an unloaded "b" gives false, so the page isn't left while
    // "b" loads.
    computation: ({ id, isThere }, previous) => isThere || (previous?.source.id === id && previous.value),
  });

  constructor() {
    super();
    effect(() => {
      this.externalConnectionId();
      // Runs again when both orgs have agreed: its people can only be read then.
      this.isActive();
      // Untracked, so that signals read while loading don't become triggers of this effect.
      // Otherwise data arriving from the request could start the request again.
      untracked(() => this.initializePageData());
    });
    effect(() => {
      // The connection was declined or ended, or the person has left the org.
      if (this.wasThere() && !this.connection()) {
        // Navigation may read signals of its own, which must not make this effect run again.
        untracked(() => this.goBack());
      }
    });
  }

  protected override initializePageData(): void {
    // The id input defaults to empty text, for which nothing is requested.
    const id = this.externalConnectionId();
    if (id) {
      void this.connections.getExternalConnection(id);
    }
  }

  protected goBack(): void {
    this.navigation.goTo(AdminNavAliases.ExternalConnections);
  }
}
