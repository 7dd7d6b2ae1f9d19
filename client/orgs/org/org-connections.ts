import { computed, inject } from '@angular/core';
import { SignalState } from '@ngrx/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { EntityStateHelper } from '@client/core/facade/entity-state-helper';
import { StillBelongs } from '@client/core/facade/generation';
import { SharedLoad } from '@client/core/facade/shared-load';
import { LoggerService } from '@client/core/logging/logger.service';
import { ExternalConnection, ExternalConnectionStatus } from '@client/core/records/org-records';
import { Permission } from '@client/core/records/permission';

import { PersonSettingsFacade } from '../person-settings/person-settings.facade';
import { ConnectionsApi } from './connections-api';
import { connectedOrgs, shownConnection } from './external-connection';
import { OrgsState } from './orgs-state';
import { WholeList } from './whole-list';

/** The connections of the current org with others: that part of `OrgsFacade`. */
export class OrgConnections {
  private readonly api = inject(ConnectionsApi);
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
  /** Settles to whether the list has arrived. */
  private readonly shared = new SharedLoad((isNewest) => this.loadList(isNewest));
  private hasRequested = false;

  constructor(private readonly state: SignalState<OrgsState>) {
    this.records = new WholeList<'externalConnections', ExternalConnection>(state, 'externalConnections');
  }

  readonly load = (): Promise<boolean> => {
    this.hasRequested = true;
    return this.shared.start();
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
    this.shared.forget();
  }

  forget(): void {
    this.shared.forget();
    this.hasRequested = false;
  }

  private async loadList(isNewest: StillBelongs): Promise<boolean> {
    try {
      await this.records.load(this.api.getExternalConnections(), {
        errorMessage: 'Failed to load external connections',
      });
      return true;
    } catch (error) {
      this.logger.error('[OrgsFacade] Failed to load external connections', error);
      if (isNewest()) {
        this.hasRequested = false;
      }
      return false;
    }
  }
}
