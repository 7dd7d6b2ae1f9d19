import { computed, inject } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';

import { IntegrationsApi } from '@client/core/api/admin/integrations-api';
import { Generation } from '@client/core/facade/generation';
import { Loader } from '@client/core/facade/loader';
import { Feedback } from '@client/core/feedback/feedback';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { LoggerService } from '@client/core/logging/logger.service';
import { ServerEvents } from '@client/core/socket/server-events';
import { IntegrationConnections } from '@common/protocol/integration-records';

import { OrgsState } from './orgs-state';

/** The person's own accounts at the apps of the org: that part of `OrgsFacade`. */
export class AppConnections {
  private readonly api = inject(IntegrationsApi);
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);

  private isWatched = false;
  private readonly loader: Loader<string, readonly IntegrationConnections[]>;

  constructor(
    private readonly state: SignalState<OrgsState>,
    private readonly generation: Generation,
  ) {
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
    this.isWatched = true;
    return this.loader.refresh();
  };

  readonly unwatch = (): void => {
    this.isWatched = false;
  };

  /** Gives the address at which the person allows the app into their account there. */
  readonly connect = async (integrationId: string): Promise<string> => {
    try {
      return (await this.api.connectIntegration(integrationId)).connectUrl;
    } catch (error) {
      if (isHttpErrorResponse(error) && error.status === 409) {
        this.feedback.showError('This app is not enabled for your organization');
      } else {
        this.feedback.showError('Failed to start connecting app', error);
      }
      throw error;
    }
  };

  readonly disconnect = async (integrationId: string, connectionId: string): Promise<void> => {
    const belongs = this.generation.ofCommand();
    try {
      await this.api.disconnectIntegration(integrationId, connectionId);
    } catch (error) {
      this.feedback.showError('Failed to disconnect app', error);
      throw error;
    }
    if (belongs()) {
      this.loader.changed();
      patchState(this.state, ({ myIntegrationConnections }) => ({
        myIntegrationConnections: myIntegrationConnections.map((app) =>
          app.integrationId === integrationId
            ? { ...app, connections: app.connections.filter((one) => one.connectionId !== connectionId) }
            : app,
        ),
      }));
    }
    this.feedback.showSuccess('Disconnected app');
  };
}
