/*
 * Keeps the connections of the current org with others in the `externalConnections` part of the
 * shared orgs state, and derives lists and maps from them. One loader reads all connections and
 * replaces what is held, the other reads those that need attention and merges them. Both write
 * through `write`, so the derived signals show whatever has arrived, from either of them.
 */
import { computed, inject, untracked } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';

import { ConnectionsApi } from '@client/core/api/admin/connections-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { CollectionState, withEntities, withMerged } from '@client/core/facade/collection-state';
import { Generation } from '@client/core/facade/generation';
import { Loader } from '@client/core/facade/loader';
import { ExternalConnection, ExternalConnectionStatus } from '@client/core/records/org-records';
import { Permission } from '@client/core/records/permission';

import { PersonSettingsFacade } from '../person-settings/person-settings.facade';
import { connectedOrgs, shownConnection } from './external-connection';
import { OrgsState } from './orgs-state';

/** The connections of the current org with others: that part of `OrgsFacade`. */
export class OrgConnections {
  private readonly api = inject(ConnectionsApi);
  private readonly auth = inject(AuthFacade);
  private readonly settings = inject(PersonSettingsFacade);
  private readonly mayRead = this.auth.hasPermission(Permission.ReadExternalConnection);

  /**
   * The state keeps the connections as they came. The preference for names is read inside the
   * signal, so a change of it renews the list and `map` without another request.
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
   * Depends on the current org's id as well as on the connections.
   */
  readonly orgsById = computed(() =>
    connectedOrgs(this.state.externalConnections.entities(), this.auth.currentOrgId()),
  );

  readonly whole: Loader<string, readonly ExternalConnection[]>;
  private readonly urgent: Loader<string, readonly ExternalConnection[]>;

  constructor(
    private readonly state: SignalState<OrgsState>,
    generation: Generation,
  ) {
    this.whole = new Loader(
      {
        read: () => this.api.getExternalConnections(),
        write: (connections) => this.write((held) => withEntities(held, connections)),
        failure: 'Failed to load external connections',
        isShown: () => true,
      },
      generation,
    );
    this.urgent = new Loader(
      {
        read: () => this.api.getExternalConnectionsThatNeedAttention(),
        // This answer is just a part of the connections. Replacing the collection with it would
        // drop the others.
        write: (connections) => this.write((held) => withMerged(held, connections)),
        isShown: () => true,
      },
      generation,
    );
  }

  readonly isLoading = computed(() => this.whole.status() === 'loading');

  /** Resolves to whether the list has been loaded. */
  readonly load = async (): Promise<boolean> => {
    await this.whole.load();
    // Any status but `there` gives `false`, so callers have to look at the result.
    return untracked(this.whole.status) === 'there';
  };

  /**
   * Does nothing without the permission to read connections. `load` doesn't check that itself.
   */
  readonly ensureLoaded = (): void => {
    if (this.mayRead()) {
      void this.load();
    }
  };

  /**
   * Fills the same collection as `whole` but leaves the status of `whole` alone, so `isLoading`
   * doesn't show this read.
   */
  readonly loadThoseThatNeedAttention = (): Promise<void> => this.urgent.load();

  /** Finds the connected org that a group stands for, by its id or by the group's name. */
  readonly resolveConnectedOrg = (name: string, orgId?: string | null) =>
    this.orgsById().get(orgId ?? '') ??
    [...this.orgsById().values()].find((org) => `${org.name} Users` === name);

  private write(
    change: (held: CollectionState<ExternalConnection>) => CollectionState<ExternalConnection>,
  ): void {
    patchState(this.state, ({ externalConnections }) => ({
      externalConnections: change(externalConnections),
    }));
  }
}
