import { Service, Signal, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { patchState } from '@ngrx/signals';

import { OrgsApi } from '@client/core/api/orgs-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { BaseFacade } from '@client/core/facade/base-facade';
import { withReplaced, withoutIds } from '@client/core/facade/collection-state';
import { EntityStateHelper } from '@client/core/facade/entity-state-helper';
import { Retries } from '@client/core/facade/retries';
import { LoggerService } from '@client/core/logging/logger.service';
import { Org } from '@client/core/records/people-records';
import { PeopleMessage, PeopleSocketMessage } from '@client/core/records/people-socket-events';

import { OrgApps } from './org-apps';
import './org-bus-events';
import { OrgConnections } from './org-connections';
import {
  callRoomCreatorSettingsOf,
  emojiUploadSettingsOf,
  fileLibraryManagerSettingsOf,
  forceNotificationSettingsOf,
} from './org-settings';
import { forgetOutdatedPictures, withOrgUpdate } from './org-update';
import { OrgsState, initialOrgsState } from './orgs-state';
import { SecurityPolicyCheck } from './security-policy-check';
import { WholeList } from './whole-list';

/** The page has left the org by then. */
const CLEAR_HISTORY_DELAY_MS = 200;

/** The person's orgs, and what belongs to the current one as a whole: settings, connections, apps. */
@Service()
export class OrgsFacade extends BaseFacade<OrgsState> {
  private readonly api = inject(OrgsApi);
  private readonly auth = inject(AuthFacade);
  private readonly router = inject(Router);
  private readonly desktop = inject(ElectronServiceBus);
  private readonly logger = inject(LoggerService);

  readonly state = this.initState(initialOrgsState);

  readonly orgs = this.state.orgs.entities;
  readonly orgsMap = this.state.orgs.entityMap;
  readonly orgsLoading = this.state.orgs.isLoading;

  /** Nothing of the current org is there before the org list is. */
  readonly currentOrg = computed(() => this.orgsMap().get(this.auth.currentOrgId() ?? ''));
  readonly zibUserId = this.ofCurrentOrg(({ zibUserId }) => zibUserId);
  readonly forceNotificationSettings = this.ofCurrentOrg(forceNotificationSettingsOf);
  readonly callRoomCreatorSettings = this.ofCurrentOrg(callRoomCreatorSettingsOf);
  readonly fileLibraryManagerSettings = this.ofCurrentOrg(fileLibraryManagerSettingsOf);
  readonly emojiUploadSettings = this.ofCurrentOrg(emojiUploadSettingsOf);

  private readonly connections = new OrgConnections(this.state);
  readonly externalConnections = this.connections.list;
  readonly externalConnectionMap = this.connections.map;
  readonly externalConnectionsLoading = this.state.externalConnections.isLoading;
  readonly activeExternalConnections = this.connections.active;
  readonly externalOrgsById = this.connections.orgsById;
  readonly resolveConnectedOrg = this.connections.resolveConnectedOrg;
  readonly loadExternalConnections = this.connections.load;
  readonly ensureExternalConnectionsLoaded = this.connections.ensureLoaded;

  private readonly apps = new OrgApps(this.state, this.generation);
  readonly integrations = this.state.integrations.entities;
  readonly integrationsMap = this.state.integrations.entityMap;
  readonly integrationsLoading = this.state.integrations.isLoading;
  readonly enabledIntegrations = this.apps.enabled;
  readonly hasEnabledOAuthApps = this.apps.hasEnabledOAuthApps;
  readonly loadIntegrations = this.apps.load;

  private readonly orgList = new WholeList<'orgs', Org>(this.state, 'orgs');
  private readonly policyCheck = new SecurityPolicyCheck(this.generation);
  private readonly retries = new Retries();
  private shouldInitialize = true;

  constructor() {
    super();
    this.on('MessageReceived', (message) => this.handleSocketEvent(message as PeopleSocketMessage));
    this.on('SocketConnected', () => this.initialize());
    this.on('SocketError', () => (this.shouldInitialize = true));
    this.initData();
    this.on('TokenReceived', () => {
      this.logger.debug('[OrgsFacade] Token received, loading org data');
      this.shouldInitialize = true;
      this.initialize();
    });
    this.on('RemoveOrg', (orgId) => {
      this.logger.debug('[OrgsFacade] Removing org with ID: ', orgId);
      this.removeOrg(orgId);
    });
    this.on('AddOrg', (orgId) => {
      this.logger.debug('[OrgsFacade] Adding org with ID: ', orgId);
      // Whoever is added somewhere sees it at the next load of the list at the latest.
      this.addOrg(orgId).catch(() => undefined);
    });
  }

  override initData(): void {
    this.logger.debug('[OrgsFacade] Initializing orgs data');
    this.initialize();
  }

  override handleOffline(): void {
    this.logger.debug('[OrgsFacade] Handling offline state');
    this.shouldInitialize = true;
    this.apps.forget();
    patchState(this.state, { hasLoadedRightNavData: false });
  }

  override handleOnline(): void {
    this.logger.debug('[OrgsFacade] Handling online state');
    this.shouldInitialize = true;
    this.orgList.distrust();
    this.connections.distrust();
    this.apps.distrust();
    patchState(this.state, { hasLoadedRightNavData: false });
    this.initData();
  }

  override reset(): void {
    this.connections.forget();
    super.reset();
  }

  /** Connections and apps, once until a load fails or the connection was lost. */
  initialize(): void {
    if (!this.shouldInitialize) {
      return;
    }
    this.logger.debug('[OrgsFacade] Initializing orgs (minimal)');
    this.shouldInitialize = false;
    const apps = this.apps.load().then(
      () => true,
      (error: unknown) => {
        this.logger.error('[OrgsFacade] Failed to load integrations', error);
        return false;
      },
    );
    void Promise.all([this.connections.load(), apps]).then((arrived) => {
      this.shouldInitialize ||= arrived.includes(false);
    });
  }

  async initializeRightNavData(): Promise<void> {
    if (this.state.hasLoadedRightNavData()) {
      return;
    }
    this.logger.debug('[OrgsFacade] Loading right nav data');
    patchState(this.state, { hasLoadedRightNavData: true });
    const belongs = this.generation.ofRead();
    const results = await Promise.allSettled([
      this.loadOrgs(),
      this.connections.loadThoseThatNeedAttention(),
    ]);
    const failure = results.find((result) => result.status === 'rejected');
    if (failure && belongs()) {
      this.logger.error('[OrgsFacade] Failed to load right nav data', failure);
      patchState(this.state, { hasLoadedRightNavData: false });
      this.retries.after(failure.reason, () => this.initializeRightNavData());
    } else {
      this.retries.end();
    }
  }

  async loadOrgs(): Promise<void> {
    const belongs = this.generation.ofCommand();
    const request = this.api.getOrgs();
    await this.orgList.load(request, this.retries.isFirst() ? { errorMessage: 'Failed to load orgs' } : {});
    const bots = (await request).flatMap(({ zibUserId }) => zibUserId ?? []);
    if (bots.length && belongs()) {
      this.serviceBus.publish('LoadUsersByIds', bots);
    }
  }

  /** Without those that the person only visits. Stores nothing. */
  getPrimaryOrgs(): Promise<Org[]> {
    return this.api.getPrimaryOrgs();
  }

  async addOrg(orgId: string): Promise<void> {
    await EntityStateHelper.loadEntity<'orgs', Org>(this.api.getOrg(orgId), this.state, 'orgs');
  }

  removeOrg(orgId: string): void {
    patchState(this.state, ({ orgs }) => ({ orgs: withoutIds(orgs, [orgId]) }));
  }

  openAdminPanel(): void {
    this.serviceBus.publish('OpenAdminPanel');
  }

  /** Leaves for the page that exchanges the session, which then goes on to `initialRoute`. */
  switchOrgs(orgId: string, initialRoute = '/'): void {
    const email = this.auth.currentUserEmail();
    const org = this.orgsMap().get(orgId);
    if (!email || !org) {
      return;
    }
    const { name: orgName, stytchOrgId } = org;
    this.serviceBus.publish('OrgSwitchInitiated');
    void this.router.navigate(['/exchange-session', stytchOrgId], {
      queryParams: { orgName, stytchOrgId, email, initialRoute },
    });
    setTimeout(() => this.desktop.clearHistory(), CLEAR_HISTORY_DELAY_MS);
  }

  handleSocketEvent(message: PeopleSocketMessage): void {
    switch (message.type) {
      case 'OrgUpdated':
        return this.handleOrgUpdate(message);
      case 'OrgSecurityPolicyUpdated':
        return this.handleSecurityPolicyUpdated();
    }
  }

  handleOrgUpdate(update: PeopleMessage<'OrgUpdated'>): void {
    const org = this.orgsMap().get(update.orgId);
    if (org) {
      forgetOutdatedPictures(org, update);
      patchState(this.state, ({ orgs }) => ({
        orgs: withReplaced(orgs, org.id, (stored) => withOrgUpdate(stored, update)),
      }));
    }
  }

  handleSecurityPolicyUpdated(): void {
    void this.policyCheck.run();
  }

  private ofCurrentOrg<T>(read: (org: Org) => T): Signal<T | undefined> {
    return computed(() => {
      const org = this.currentOrg();
      return org && read(org);
    });
  }
}
