/*
 * Keeps the list of the person's app accounts in the shared orgs state and runs the commands on
 * it. The loader reads the list and writes it to the state, and a server event reads it again
 * while somebody watches. Starting a connection just yields an address, whereas disconnecting
 * edits the list at once. The class injects its services in fields and constructor, so it has to
 * be created in an injection context.
 */
import { computed, inject } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';

import { IntegrationsApi } from '@client/core/api/admin/integrations-api';
import { Commands } from '@client/core/facade/commands';
import { Generation } from '@client/core/facade/generation';
import { Loader } from '@client/core/facade/loader';
import { isConflict } from '@client/core/http/http-errors';
import { LoggerService } from '@client/core/logging/logger.service';
import { ServerEvents } from '@client/core/socket/server-events';
import { IntegrationConnections } from '@common/protocol/integration-records';

import { OrgsState } from './orgs-state';

/** The person's own accounts at the apps of the org: that part of `OrgsFacade`. */
export class AppConnections {
  private readonly api = inject(IntegrationsApi);
  private readonly logger = inject(LoggerService);

  /**
   * Read by both the loader's isShown and the event handler at the time they run, so a change
   * takes effect without registering anything again.
   */
  private isWatched = false;
  private readonly loader: Loader<string, readonly IntegrationConnections[]>;
  private readonly commands: Commands;

  constructor(
    private readonly state: SignalState<OrgsState>,
    generation: Generation,
  ) {
    this.commands = new Commands(generation);
    this.loader = new Loader(
      {
        read: () => this.api.getMyIntegrationConnections(),
        write: (myIntegrationConnections) => patchState(state, { myIntegrationConnections }),
        failure: 'Failed to load connected apps',
        isShown: () => this.isWatched,
      },
      generation,
    );
    inject(ServerEvents).on({
      // The event names just the app, so the whole list is read again. While nobody watches it is
      // ignored, and watch makes up for that with a refresh of its own.
      IntegrationConnectionChanged: ({ integrationId }) => {
        if (this.isWatched) {
          this.logger.debug('[OrgsFacade] Integration connection changed: ', integrationId);
          void this.loader.refresh();
        }
      },
    });
  }

  readonly status = computed(() => this.loader.status());

  readonly load = (force = false): Promise<void> => (force ? this.loader.refresh() : this.loader.load());

  /** Keeps the list up to date until `unwatch`. */
  readonly watch = (): Promise<void> => {
    // Set before the refresh, so that isShown already answers true while the list is being read.
    this.isWatched = true;
    return this.loader.refresh();
  };

  /**
   * Stops the refreshes on events. The list read so far stays in the state.
   */
  readonly unwatch = (): void => {
    this.isWatched = false;
  };

  /** Gives the address at which the person allows the app into their account there. */
  readonly connect = async (integrationId: string): Promise<string> => {
    // The list isn't touched here. A later IntegrationConnectionChanged event brings the new
    // account in, provided the list is watched. A conflict gets a text of its own, and for other
    // errors explain has none to offer.
    const { connectUrl } = await this.commands.run({
      send: () => this.api.connectIntegration(integrationId),
      failure: 'Failed to start connecting app',
      explain: (error) => (isConflict(error) ? 'This app is not enabled for your organization' : undefined),
    });
    return connectUrl;
  };

  readonly disconnect = async (integrationId: string, connectionId: string): Promise<void> => {
    await this.commands.run({
      send: () => this.api.disconnectIntegration(integrationId, connectionId),
      done: () => {
        this.loader.changed();
        // Takes out one account and leaves the others: with c1 and c2, disconnecting c1 leaves c2.
        // An app whose last account goes stays in the list with no connections. Other apps keep
        // their objects.
        patchState(this.state, ({ myIntegrationConnections }) => ({
          myIntegrationConnections: myIntegrationConnections.map((app) =>
            app.integrationId === integrationId
              ? { ...app, connections: app.connections.filter((one) => one.connectionId !== connectionId) }
              : app,
          ),
        }));
      },
      success: 'Disconnected app',
      failure: 'Failed to disconnect app',
    });
  };
}
