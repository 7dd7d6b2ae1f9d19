/*
 * Holds the orgs of the person and joins the parts that look after connections, apps, the person's
 * own app connections and security policies. These parts share one state and one generation, and
 * most of the fields here just pass their signals and functions on. Connections and apps are
 * loaded at construction, on a connected socket and on a new token; the orgs come with the right
 * navigation. After that, socket and bus events change the state, check a changed security policy
 * or bring a visitor home.
 */
import { Service, Signal, computed, inject, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { patchState } from '@ngrx/signals';
import { Subscription, filter, take } from 'rxjs';

import { OrgsApi } from '@client/core/api/orgs-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { BaseFacade } from '@client/core/facade/base-facade';
import { withEntities, withMerged, withReplaced, withoutIds } from '@client/core/facade/collection-state';
import { Feedback } from '@client/core/feedback/feedback';
import { LoggerService } from '@client/core/logging/logger.service';
import { ServerEvents } from '@client/core/socket/server-events';
import { Org } from '@common/protocol/people-records';
import { PeopleMessage } from '@common/protocol/people-socket-events';
import { ServerEvent } from '@common/protocol/server-event';

import { AppConnections } from './app-connections';
import { ConnectionEvents, isConnectionEvent } from './connections/connection-events';
import { OrgConnections } from './connections/org-connections';
import { OrgApps } from './org-apps';
import './org-bus-events';
import {
  callRoomCreatorSettingsOf,
  emojiUploadSettingsOf,
  fileLibraryManagerSettingsOf,
  forceNotificationSettingsOf,
} from './org-settings';
import { forgetOutdatedPictures, withOrgUpdate } from './org-update';
import { OrgsState, initialOrgsState } from './orgs-state';
import { SecurityPolicies } from './security-policies';
import { SecurityPolicyCheck } from './security-policy-check';

/** The time after which the page has left the org. */
const CLEAR_HISTORY_DELAY_MS = 200;

/** The person's orgs, and what belongs to the current one as a whole: settings, connections, apps. */
@Service()
export class OrgsFacade extends BaseFacade<OrgsState> {
  private readonly api = inject(OrgsApi);
  private readonly auth = inject(AuthFacade);
  private readonly router = inject(Router);
  private readonly desktop = inject(ElectronServiceBus);
  private readonly logger = inject(LoggerService);
  private readonly feedback = inject(Feedback);

  /**
   * Has to stay above the parts below: fields are set up from top to bottom, and the parts take
   * this state in their constructors.
   */
  readonly state = this.initState(initialOrgsState);

  readonly orgs = this.state.orgs.entities;
  readonly orgsMap = this.state.orgs.entityMap;

  /** Undefined until the list of orgs has been loaded. */
  readonly currentOrg = computed(() => this.orgsMap().get(this.auth.currentOrgId() ?? ''));
  /**
   * This signal and the four below are `undefined` as long as the current org isn't in the list.
   */
  readonly zibUserId = this.ofCurrentOrg(({ zibUserId }) => zibUserId);
  readonly forceNotificationSettings = this.ofCurrentOrg(forceNotificationSettingsOf);
  readonly callRoomCreatorSettings = this.ofCurrentOrg(callRoomCreatorSettingsOf);
  readonly fileLibraryManagerSettings = this.ofCurrentOrg(fileLibraryManagerSettingsOf);
  readonly emojiUploadSettings = this.ofCurrentOrg(emojiUploadSettingsOf);

  /** Proposals, people and the log of single connections. */
  readonly connections = new OrgConnections(this.state, this.generation);
  /**
   * Works on the same `connections` object, so what an event changes shows in the signals below.
   */
  private readonly connectionEvents = new ConnectionEvents(this.connections, this.generation);
  readonly externalConnections = this.connections.list;
  readonly externalConnectionMap = this.connections.map;
  readonly externalConnectionsLoading = this.connections.isLoading;
  readonly connectionsNeedingAttention = this.connections.needingAttention;
  readonly activeExternalConnections = this.connections.active;
  readonly externalOrgsById = this.connections.orgsById;
  readonly resolveConnectedOrg = this.connections.resolveConnectedOrg;
  readonly loadExternalConnections = this.connections.load;
  readonly ensureExternalConnectionsLoaded = this.connections.ensureLoaded;

  private readonly apps = new OrgApps(this.state, this.generation);
  readonly integrations = this.state.integrations.entities;
  readonly integrationsMap = this.state.integrations.entityMap;
  readonly integrationsLoading = this.apps.isLoading;
  readonly integrationsStatus = computed(() => this.apps.list.status());
  readonly enabledIntegrations = this.apps.enabled;
  readonly hasEnabledOAuthApps = this.apps.hasEnabledOAuthApps;
  /**
   * These functions can be handed out without their object because `OrgApps` defines them as arrow
   * functions, which keep their `this`. As ordinary methods they would lose it here.
   */
  readonly loadIntegrations = this.apps.load;
  readonly refreshIntegration = this.apps.refresh;
  readonly markIntegrationPending = this.apps.markPending;

  private readonly appConnections = new AppConnections(this.state, this.generation);
  readonly myIntegrationConnections = this.state.myIntegrationConnections;
  readonly myIntegrationConnectionsStatus = this.appConnections.status;
  readonly watchMyIntegrationConnections = this.appConnections.watch;
  readonly unwatchMyIntegrationConnections = this.appConnections.unwatch;
  readonly loadMyIntegrationConnections = this.appConnections.load;
  readonly connectIntegration = this.appConnections.connect;
  readonly disconnectIntegration = this.appConnections.disconnect;

  private readonly policies = new SecurityPolicies(this.state, this.generation);
  readonly securityPolicies = this.state.securityPolicies;
  readonly getSecurityPolicy = this.policies.get;
  readonly holdSecurityPolicy = this.policies.hold;

  /**
   * The answer replaces the whole list, so an org that is missing in it is gone. Then the users
   * behind `zibUserId` are requested.
   */
  private readonly list = this.loader<string, readonly Org[]>({
    read: () => this.api.getOrgs(),
    write: (list) => {
      patchState(this.state, ({ orgs }) => ({ orgs: withEntities(orgs, list) }));
      // `?? []` makes `flatMap` skip orgs without such an id: of two orgs, one with `zib` and one
      // with none, `['zib']` remains. If no org has one, nothing is published.
      const bots = list.flatMap(({ zibUserId }) => zibUserId ?? []);
      if (bots.length) {
        this.serviceBus.publish('LoadUsersByIds', bots);
      }
    },
    failure: 'Failed to load orgs',
    held: () => this.orgs(),
    isShown: () => true,
  });
  readonly orgsStatus = computed(() => this.list.firstStatus());
  readonly orgsLoading = computed(() => this.list.status() === 'loading');

  /**
   * Reads one org and merges it into the list, for `addOrg`.
   */
  private readonly single = this.loader<string, Org>({
    read: ([orgId]) => this.api.getOrg(orgId),
    write: (org) => patchState(this.state, ({ orgs }) => ({ orgs: withMerged(orgs, [org]) })),
    held: (orgId) => this.orgsMap().get(orgId),
    mostKeys: 1,
  });

  private readonly policyCheck = new SecurityPolicyCheck(this.generation);
  /** Waits to tell a visitor why they are back in their own org. */
  private farewell = Subscription.EMPTY;
  /**
   * The name of the org that the person visits. The org may be missing in the list when the visit is known to have
   * ended.
   */
  private visitedName: string | undefined;

  constructor() {
    super();
    inject(ServerEvents).onEach((event, uuid) => this.handleSocketEvent(event, uuid));
    // Without `force`, so a connected socket causes new requests just if a list isn't loaded yet
    // or has failed.
    this.on('SocketConnected', () => this.initialize());
    this.initData();
    // A new token can belong to another org, so connections and apps are read again even if they
    // are there.
    this.on('TokenReceived', () => {
      this.logger.debug('[OrgsFacade] Token received, loading org data');
      this.initialize(true);
    });
    this.on('RemoveOrg', (orgId) => {
      this.logger.debug('[OrgsFacade] Removing org with ID: ', orgId);
      this.removeOrg(orgId);
    });
    this.on('AddOrg', (orgId) => {
      this.logger.debug('[OrgsFacade] Adding org with ID: ', orgId);
      void this.addOrg(orgId);
    });
    this.on('VisitEnded', () => this.returnHome());
    this.on('BackOnline', () => this.checkVisit());
  }

  override initData(): void {
    this.logger.debug('[OrgsFacade] Initializing orgs data');
    this.initialize();
  }

  /** Loads connections and apps. If either has failed, both are read again. */
  initialize(force = false): void {
    const lists = [this.connections.whole, this.apps.list];
    // One failure makes both outdated: if the apps have failed and the connections are there, both
    // are requested. The status is read untracked, so a caller inside an effect doesn't come to
    // depend on it.
    const isOutdated = force || lists.some(({ status }) => untracked(status) === 'failed');
    lists.forEach((list) => void (isOutdated ? list.refreshOrJoin() : list.load()));
  }

  /** Loads the orgs, and the connections that need somebody's attention. */
  async initializeRightNavData(): Promise<void> {
    // Both requests start at once, and the promise waits for both.
    await Promise.all([this.list.load(), this.connections.loadThoseThatNeedAttention()]);
  }

  /**
   * Asks for the orgs again even if they are there, unlike `initializeRightNavData`.
   */
  loadOrgs(): Promise<void> {
    return this.list.refreshOrJoin();
  }

  /** The orgs that the person belongs to, without those that they only visit. The store stays as it is. */
  getPrimaryOrgs(): Promise<Org[]> {
    return this.api.getPrimaryOrgs();
  }

  addOrg(orgId: string): Promise<void> {
    return this.single.refresh(orgId);
  }

  removeOrg(orgId: string): void {
    patchState(this.state, ({ orgs }) => ({ orgs: withoutIds(orgs, [orgId]) }));
    this.single.changed(orgId);
  }

  /** Keeps changes that the service has accepted. */
  holdOrgChanges(orgId: string, changes: Partial<Org>): void {
    // Fields that `changes` leaves out stay. One that it has as `undefined` overwrites the stored
    // value, since the spread copies it.
    patchState(this.state, ({ orgs }) => ({
      orgs: withReplaced(orgs, orgId, (org) => ({ ...org, ...changes })),
    }));
  }

  openAdminPanel(): void {
    this.serviceBus.publish('OpenAdminPanel');
  }

  /** Goes to the page that takes the session to another org and then on to `initialRoute`. */
  switchOrgs(orgId: string, initialRoute = '/'): void {
    const email = this.auth.currentUserEmail();
    const org = this.orgsMap().get(orgId);
    // Without an email or a loaded org there is nothing to hand to the page, so the call ends
    // silently. The org has to be in the list because its name and `stytchOrgId` come from there.
    if (!email || !org) {
      return;
    }
    const { name: orgName, stytchOrgId } = org;
    // Goes out before the navigation, so that listeners can still act in the org that is being
    // left.
    this.serviceBus.publish('OrgSwitchInitiated');
    void this.router.navigate(['/exchange-session', stytchOrgId], {
      queryParams: { orgName, stytchOrgId, email, initialRoute },
    });
    // Runs on a timer of its own and doesn't wait for the navigation to succeed.
    setTimeout(() => this.desktop.clearHistory(), CLEAR_HISTORY_DELAY_MS);
  }

  /** A renewed session tells whether the visit has ended meanwhile. */
  private checkVisit(): void {
    // Being in an org other than the primary one is what counts as a visit. At home nothing is
    // checked.
    if (this.auth.currentOrgId() !== this.auth.primaryOrgId()) {
      // Remembered now for the farewell, since the org may have left the list by then. If it
      // already has, the name known before is kept.
      this.visitedName = this.currentOrg()?.name ?? this.visitedName;
      // A failure is dropped here, as this method doesn't use the result.
      this.auth.verifyToken().catch(() => undefined);
    }
  }

  /** Takes a visitor back to their own org, where their session goes on. */
  private returnHome(): void {
    const homeId = this.auth.primaryOrgId();
    // `switchOrgs` can do nothing for an org outside the list, so without the home org there the
    // person is logged out instead.
    if (this.orgsMap().has(homeId)) {
      // `Subscription.EMPTY` counts as closed, so the first end of a visit gets through. While a
      // message is waiting, another `VisitEnded` adds no second one. After `take(1)` the
      // subscription is closed again, and a later visit can have its own farewell.
      if (this.farewell.closed) {
        // The list comes first, then the remembered name, then general words. For a visit to
        // `Lantern` the message reads "You can no longer visit Lantern."
        const name = this.currentOrg()?.name ?? this.visitedName ?? 'this organization';
        // Waits until they are there, since a failure on the way would take the place of this message.
        this.farewell = this.serviceBus
          .on('TokenReceived')
          .pipe(
            filter(() => this.auth.currentOrgId() === homeId),
            take(1),
          )
          .subscribe(() => this.feedback.showError(`You can no longer visit ${name}.`));
      }
      // Follows the subscription above, so the token for the home org can't arrive before somebody
      // listens for it.
      this.switchOrgs(homeId);
    } else {
      this.auth.logout();
    }
  }

  /**
   * Gives back what the handler returns, which for connection events is the result of `handle`.
   * `uuid` matters to those alone, and events of other kinds are ignored.
   */
  handleSocketEvent(event: ServerEvent, uuid?: string): unknown {
    switch (event.type) {
      case 'OrgUpdated':
        return this.handleOrgUpdate(event);
      case 'OrgSecurityPolicyUpdated':
        return this.handleSecurityPolicyUpdated();
      default:
        return isConnectionEvent(event) ? this.connectionEvents.handle(event, uuid) : undefined;
    }
  }

  handleOrgUpdate(update: PeopleMessage<'OrgUpdated'>): void {
    // An update for an org that isn't in the list is dropped, not added.
    const org = this.orgsMap().get(update.orgId);
    if (org) {
      // Gets the record from before the update, because the outdated pictures are found by the old
      // logo and the old name.
      forgetOutdatedPictures(org, update);
      patchState(this.state, ({ orgs }) => ({
        orgs: withReplaced(orgs, org.id, (stored) => withOrgUpdate(stored, update)),
      }));
    }
  }

  handleSecurityPolicyUpdated(): void {
    // The held policies hear of the change first. The check of the session then runs on its own,
    // and nobody waits for it.
    this.policies.onChange();
    void this.policyCheck.run();
  }

  /**
   * Builds a signal that applies `read` to the current org. `read` is never called without an org,
   * so the functions passed in need no check for that.
   */
  private ofCurrentOrg<T>(read: (org: Org) => T): Signal<T | undefined> {
    return computed(() => {
      const org = this.currentOrg();
      return org && read(org);
    });
  }
}
