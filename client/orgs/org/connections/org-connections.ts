/*
 * Reads the org's connections through loaders, whose write callbacks patch the shared `OrgsState`;
 * computed signals derive lists, maps and pending decisions from that state. Two lists feed one
 * collection: the whole list replaces it except for personal invitations, and the urgent list adds
 * to it and removes personal invitations it no longer names. Single reads go through `upsert` into
 * the same collection. Proposals, people and logs are kept per connection in `details`. When an
 * event arrives, `expectChange` must mark both lists as outdated, or an older answer could
 * overwrite what the event has changed.
 */
import { computed, inject, untracked } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';

import { ConnectionInvitationsApi } from '@client/core/api/admin/connection-invitations-api';
import { ConnectionsApi } from '@client/core/api/admin/connections-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import {
  CollectionState,
  withEntities,
  withReplaced,
  withoutIds,
} from '@client/core/facade/collection-state';
import { Generation } from '@client/core/facade/generation';
import { LoadStatus, Loader } from '@client/core/facade/loader';
import { needsAttention } from '@common/connections/needs-attention';
import { ExternalConnectionAmendment, ExternalConnectionInNeed } from '@common/protocol/connection-records';
import { ExternalConnection, ExternalConnectionStatus } from '@common/protocol/org-records';
import { Permission } from '@common/protocol/permission';

import { AdminNavAliases } from '../../admin/admin-pages';
import { AdminPanelRequest } from '../../admin/admin-panel-request';
import { PersonSettingsFacade } from '../../person-settings/person-settings.facade';
import { OrgsState } from '../orgs-state';
import { ConnectionDetails } from './connection-details';
import { withOpenAmendments } from './connection-state';
import {
  ExternalConnectionMember,
  amendmentsFor,
  connectedOrgs,
  membersOf,
  shownConnection,
} from './external-connection';

/** The connections of the current org with others: that part of `OrgsFacade`. */
export class OrgConnections {
  private readonly api = inject(ConnectionsApi);
  private readonly invitations = inject(ConnectionInvitationsApi);
  private readonly auth = inject(AuthFacade);
  private readonly settings = inject(PersonSettingsFacade);
  private readonly panel = inject(AdminPanelRequest);
  readonly details: ConnectionDetails;

  /**
   * Must stay below `auth`, as field initialisers run in order. Each entry is a check that is
   * called at the time of use, so computed signals that call it can follow a change of rights.
   */
  private readonly may = {
    read: this.auth.hasPermission(Permission.ReadExternalConnection),
    accept: this.auth.hasPermission(Permission.AcceptExternalConnection),
    readAmendments: this.auth.hasPermission(Permission.ReadExternalConnectionAmendment),
    acceptAmendments: this.auth.hasPermission(Permission.AcceptExternalConnectionAmendment),
    retractAmendments: this.auth.hasPermission(Permission.RetractExternalConnectionAmendment),
    readMembers: this.auth.hasPermission(Permission.ReadExternalConnectionMembership),
  };

  /**
   * `state` is set by the constructor; the callback runs only when the signal is first read, so
   * declaring it here is fine.
   */
  readonly list = computed(() =>
    this.state.externalConnections
      .entities()
      .map((connection) => shownConnection(connection, this.settings.nameDisplayPreference())),
  );
  readonly map = computed(() => new Map(this.list().map((connection) => [connection.id, connection])));
  readonly active = computed(() =>
    this.state.externalConnections
      .entities()
      .filter(({ connectionStatus }) => connectionStatus === ExternalConnectionStatus.Active),
  );
  /**
   * Works on the stored records instead of `list`, so a changed name preference doesn't cause a
   * new map.
   */
  readonly orgsById = computed(() =>
    connectedOrgs(this.state.externalConnections.entities(), this.auth.currentOrgId()),
  );
  /**
   * Judges by the proposals and log entries held so far. A log that was never loaded counts as
   * empty, which is why `writeUrgent` loads it where the answer depends on it.
   */
  readonly needingAttention = computed(() => {
    const viewer = {
      orgId: this.auth.currentOrgId(),
      email: this.auth.currentUserEmail(),
      mayAccept: this.may.accept(),
      mayAcceptAmendments: this.may.acceptAmendments(),
    };
    return this.list().filter((connection) => {
      const { amendments, activities } = this.details.of(connection.id);
      const progress = { amendments: amendments.entities, activities: activities.entities };
      return needsAttention(connection, viewer, progress);
    });
  });

  readonly whole: Loader<string, readonly ExternalConnection[]>;
  private readonly urgent: Loader<string, readonly ExternalConnectionInNeed[]>;
  private readonly single: Loader<string, ExternalConnection>;
  private readonly invitation: Loader<string, ExternalConnection>;

  constructor(
    private readonly state: SignalState<OrgsState>,
    generation: Generation,
  ) {
    this.details = new ConnectionDetails(state, generation);
    this.whole = new Loader(
      {
        read: () => this.api.getExternalConnections(),
        write: (connections) =>
          this.write((held) => {
            // This list may lack invitations that no org has taken, so the personal ones are
            // carried over in front. Held `mine`, `c0`, `c1` and an answer of `c1` alone give
            // `mine`, `c1`. An id in both is taken from the answer, so nothing is doubled.
            const ids = new Set(connections.map(({ id }) => id));
            const invitations = held.entities.filter((one) => !ids.has(one.id) && this.isPersonal(one));
            return withEntities(held, [...invitations, ...connections]);
          }),
        failure: 'Failed to load external connections',
        isShown: () => true,
      },
      generation,
    );
    this.urgent = new Loader(
      {
        read: () => this.api.getExternalConnectionsThatNeedAttention(),
        write: (connections) => this.writeUrgent(connections),
        isShown: () => true,
      },
      generation,
    );
    // Both loaders of single connections differ only in the request; each writes through `upsert`,
    // so a record ends up in the same collection whichever way it came.
    const one = (read: (id: string) => Promise<ExternalConnection>) =>
      new Loader<string, ExternalConnection>(
        {
          read: ([id = '']) => read(id),
          write: (connection) => this.upsert(connection),
          failure: 'Failed to load external connection',
          mostKeys: 1,
        },
        generation,
      );
    this.single = one((id) => this.api.getExternalConnection(id));
    this.invitation = one((id) => this.invitations.getUnassociatedExternalConnection(id));
  }

  readonly isLoading = computed(() => this.whole.status() === 'loading');

  /** Reads the list again. Resolves to whether that has worked. */
  readonly load = async (): Promise<boolean> => {
    await this.whole.refreshOrJoin();
    // The outcome is taken from the loader's status after the wait; anything other than `there`
    // counts as not loaded.
    return untracked(this.whole.status) === 'there';
  };

  readonly ensureLoaded = (): void => {
    // Without the right to read, nothing is requested. `load` has no such check.
    if (this.may.read()) {
      void this.whole.load();
    }
  };

  readonly loadThoseThatNeedAttention = (): Promise<void> => this.urgent.load();

  /** Finds the connected org that a group stands for, by its id or by the group's name. */
  readonly resolveConnectedOrg = (name: string, orgId?: string | null) =>
    this.orgsById().get(orgId ?? '') ??
    [...this.orgsById().values()].find((org) => `${org.name} Users` === name);

  /** Whether `getExternalConnection` has worked, for a page that shows one connection. */
  statusOf(id: string): LoadStatus {
    return this.single.status(id);
  }

  /** Reads a connection again, with its proposals and people once it is active. Resolves to whether it is there. */
  async getExternalConnection(id: string, withAmendments = true, withMemberships = true): Promise<boolean> {
    // Has to finish first: it writes the record whose status decides whether proposals and people
    // are read at all.
    await this.single.refresh(id);
    const isThere = untracked(() => this.single.status(id)) === 'there';
    const connection = untracked(this.state.externalConnections.entityMap).get(id);
    if (isThere && connection?.connectionStatus === ExternalConnectionStatus.Active) {
      // A part that is switched off contributes `false`, which `Promise.all` accepts as a finished
      // value. The two parts run side by side.
      await Promise.all([
        withAmendments && this.getExternalConnectionAmendments(id),
        withMemberships && this.getExternalConnectionMemberships(id),
      ]);
    }
    // Speaks of the connection only; how its proposals and people fared is told by the loaders in
    // `details`.
    return isThere;
  }

  async getExternalConnectionAmendments(id: string): Promise<void> {
    // Without the right this resolves with nothing read, so callers needn't check first.
    if (this.may.readAmendments()) {
      await this.details.amendments.refresh(id);
    }
  }

  async getExternalConnectionMemberships(id: string): Promise<void> {
    if (this.may.readMembers()) {
      // Both lists are needed, because a member row is joined from a membership and its person.
      await Promise.all([this.details.members.refresh(id), this.details.users.refresh(id)]);
    }
  }

  externalConnectionMembers(id: string): ExternalConnectionMember[] {
    // Reads signals at each call, so a computed or template using it follows later changes. If the
    // connection isn't held, nicknames are left out.
    return membersOf(this.details.of(id), this.state.externalConnections.entityMap().get(id));
  }

  /** The open proposals that the person can decide about or take back. */
  myExternalConnectionAmendments(id: string): ExternalConnectionAmendment[] {
    const decider = {
      userId: this.auth.currentUserId(),
      orgId: this.auth.currentOrgId(),
      mayAccept: this.may.acceptAmendments(),
      mayRetract: this.may.retractAmendments(),
    };
    return amendmentsFor(decider, this.details.of(id).amendments.entities);
  }

  /** Shows a connection in the admin panel. */
  openExternalConnection(externalConnectionId: string): void {
    if (this.may.read()) {
      this.panel.open(AdminNavAliases.ExternalConnection, { externalConnectionId });
    }
  }

  /** Reads an invitation to the person, which no org of theirs has taken yet. */
  readonly loadInvitation = async (id: string): Promise<boolean> => {
    // Uses a loader of its own, so `statusOf` doesn't tell about this read.
    await this.invitation.refresh(id);
    return untracked(() => this.invitation.status(id)) === 'there';
  };

  /** Loads the log of a connection on which two orgs are agreeing: it tells whose turn it is. */
  loadProgress(id: string): void {
    if (this.may.read()) {
      void this.details.logOf(id).load();
    }
  }

  upsert(connection: ExternalConnection): void {
    // A known connection keeps its place and a new one goes to the front: `c0`, `c1` with a new
    // `mine` become `mine`, `c0`, `c1`, and a later update of `c1` leaves that order alone.
    this.write((held) =>
      held.entityMap.has(connection.id)
        ? withReplaced(held, connection.id, () => connection)
        : withEntities(held, [connection, ...held.entities]),
    );
  }

  remove(id: string): void {
    this.write((held) => withoutIds(held, [id]));
    // Marks a read of this connection that is still on its way as outdated, so that it doesn't put
    // the removed record back.
    this.single.changed(id);
  }

  /** Call this when an event arrives: lists on their way may be older. */
  expectChange(): void {
    this.whole.changed();
    this.urgent.changed();
  }

  private writeUrgent(connections: readonly ExternalConnectionInNeed[]): void {
    const orgId = untracked(this.auth.currentOrgId);
    const ids = new Set(connections.map(({ id }) => id));
    this.write((held) => {
      // The same test as in the whole list, with the opposite effect: a personal invitation
      // missing from this answer is dropped. Other connections stay, since missing here only means
      // that they need no attention.
      const outdated = held.entities.filter((one) => !ids.has(one.id) && this.isPersonal(one));
      return withoutIds(
        held,
        outdated.map(({ id }) => id),
      );
    });
    // Also covers connections the answer doesn't name: they lose open proposals of other orgs,
    // while those of the own org, given by `orgId`, are kept.
    patchState(this.state, ({ externalConnectionStates }) => ({
      externalConnectionStates: withOpenAmendments(externalConnectionStates, connections, orgId),
    }));
    // Since `upsert` puts new records in front, new ones end up in reverse: an answer of `a`, `b`
    // leaves `b` before `a`.
    for (const connection of connections) {
      this.upsert(connection);
      // Between two orgs the log is needed to see who has accepted already. An invitation that no
      // org has taken has no such turn to work out.
      if (connection.connectionStatus === ExternalConnectionStatus.Pending && !this.isPersonal(connection)) {
        this.loadProgress(connection.id);
      }
    }
  }

  /** Whether a connection is an invitation to the person, which they can take into any of their orgs. */
  private isPersonal({ orgId, externalOrgId }: ExternalConnection): boolean {
    // A missing `externalOrgId` alone isn't enough, as an invitation sent by the current org lacks
    // it too. With `org-1` current, one from `org-9` is personal and one from `org-1` is not.
    return !externalOrgId && orgId !== untracked(this.auth.currentOrgId);
  }

  private write(
    change: (held: CollectionState<ExternalConnection>) => CollectionState<ExternalConnection>,
  ): void {
    // The change is computed from the collection held at this moment, so successive writes build
    // on each other.
    patchState(this.state, ({ externalConnections }) => ({
      externalConnections: change(externalConnections),
    }));
  }
}
