import { computed, inject } from '@angular/core';
import { SignalState } from '@ngrx/signals';

import { HalvioAdminApiService } from '@client/core/api/admin/halvio-admin-api.service';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { EntityStateHelper } from '@client/core/facade/entity-state-helper';
import { LoggerService } from '@client/core/logging/logger.service';
import { ExternalConnection, ExternalConnectionStatus } from '@client/core/records/org-records';
import { Permission } from '@client/core/records/permission';

import { PersonSettingsFacade } from '../person-settings/person-settings.facade';
import { connectedOrgs, shownConnection } from './external-connection';
import { OrgsState } from './orgs-state';
import { WholeList } from './whole-list';

/** The connections of the current org with others: that part of `OrgsFacade`. */
export class OrgConnections {
  private readonly api = inject(HalvioAdminApiService);
  private readonly auth = inject(AuthFacade);
  private readonly logger = inject(LoggerService);
  private readonly settings = inject(PersonSettingsFacade);
  private readonly mayRead = this.auth.hasPermission(Permission.ReadExternalConnection);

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
  readonly orgsById = computed(() =>
    connectedOrgs(this.state.externalConnections.entities(), this.auth.currentOrgId()),
  );

  private readonly records: WholeList<'externalConnections', ExternalConnection>;
  /** Settles to whether the list has arrived. All who ask meanwhile share it. */
  private running: Promise<boolean> | undefined;
  private hasRequested = false;

  constructor(private readonly state: SignalState<OrgsState>) {
    this.records = new WholeList<'externalConnections', ExternalConnection>(state, 'externalConnections');
  }

  readonly load = (): Promise<boolean> => {
    if (this.running) {
      return this.running;
    }
    this.hasRequested = true;
    const running = this.loadList().then((hasArrived) => {
      if (this.running === running) {
        this.running = undefined;
        this.hasRequested = hasArrived;
      }
      return hasArrived;
    });
    return (this.running = running);
  };

  readonly ensureLoaded = (): void => {
    if (!this.hasRequested && this.mayRead()) {
      void this.load();
    }
  };

  async loadThoseThatNeedAttention(): Promise<void> {
    const request = this.api.getExternalConnectionsThatNeedAttention();
    await EntityStateHelper.loadEntities(request, this.state, 'externalConnections');
  }

  /** People of a connected org appear as a group that is named after it. */
  readonly resolveConnectedOrg = (name: string, orgId?: string | null) =>
    this.orgsById().get(orgId ?? '') ??
    [...this.orgsById().values()].find((org) => `${org.name} Users` === name);

  distrust(): void {
    this.records.distrust();
  }

  forget(): void {
    this.running = undefined;
    this.hasRequested = false;
  }

  private async loadList(): Promise<boolean> {
    try {
      await this.records.load(this.api.getExternalConnections(), {
        errorMessage: 'Failed to load external connections',
      });
      return true;
    } catch (error) {
      this.logger.error('[OrgsFacade] Failed to load external connections', error);
      return false;
    }
  }
}
