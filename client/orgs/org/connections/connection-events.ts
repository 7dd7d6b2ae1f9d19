/*
 * Brings a socket message about a connection into the state and publishes an alert where the
 * person is concerned. handle picks the step by message type. Created, associated, accepted and
 * updated connections are read again through OrgConnections, and the steps go on with the copy
 * held in its map. The org that acted, the person's permissions and their email then decide who is
 * told. A decline works the other way round, as its alert needs the held copy before that is
 * dropped.
 */
import { inject, untracked } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BusEvents, ServiceBus } from '@client/core/bus/service-bus';
import { Generation } from '@client/core/facade/generation';
import { isSameEmail } from '@common/connections/needs-attention';
import {
  ConnectionMessage,
  ConnectionSocketMessage,
  ExternalConnectionAmendmentStatus,
} from '@common/protocol/connection-records';
import { ExternalConnection, ExternalConnectionStatus } from '@common/protocol/org-records';
import { Permission } from '@common/protocol/permission';
import { ServerEvent } from '@common/protocol/server-event';

import { ConnectionChangeAlert } from '../org-bus-events';
import { OrgConnections } from './org-connections';

type Alert = BusEvents['ShowExternalConnectionEstablished'];
/**
 * Cuts the common prefix off the alert types: 'external-connection-setting-updated' becomes
 * 'setting-updated'. tellOfChange puts it back, so a misspelt change doesn't compile.
 */
type ChangeOf<Type> = Type extends `external-connection-${infer Change}` ? Change : never;

const { Accepted, Rejected, Retracted } = ExternalConnectionAmendmentStatus;

/**
 * Goes by the prefix alone. A type with this prefix that handle has no case for passes, and then
 * changes nothing beyond expectChange.
 */
export const isConnectionEvent = (event: ServerEvent): event is ConnectionSocketMessage =>
  event.type.startsWith('ExternalConnection');

/**
 * Follows what either org does to a connection, and tells people who can do something about it. Plain members only get
 * the connection itself, on which it depends whom they can write to.
 */
export class ConnectionEvents {
  private readonly auth = inject(AuthFacade);
  private readonly bus = inject(ServiceBus);

  constructor(
    private readonly connections: OrgConnections,
    private readonly generation: Generation,
  ) {}

  async handle(message: ConnectionSocketMessage, uuid = ''): Promise<void> {
    const { externalConnectionId: id } = message;
    const alert = { id: uuid, externalConnectionId: id };
    // Called for all these messages before the first await, also for those that turn out not to
    // concern the person.
    this.connections.expectChange();
    switch (message.type) {
      case 'ExternalConnectionCreated':
        return this.onCreated(message, alert);
      case 'ExternalConnectionAssociated':
        return this.onAssociated(message, alert);
      case 'ExternalConnectionAccepted':
        return this.onAccepted(message, alert);
      case 'ExternalConnectionDeclined':
        return this.onDeclined(message, alert);
      case 'ExternalConnectionTerminated':
        return this.drop(id);
      case 'ExternalConnectionUpdated':
        return this.onUpdated(message, alert);
      case 'ExternalConnectionAmendmentProposed':
        // Reads the connection together with its proposals, so the new one is there when the alert
        // is published. If the read fails, nobody is told.
        return (await this.read(id, true)) && this.tellOfChange(message, alert, 'amendment-proposed');
      case 'ExternalConnectionAmendmentRejected':
        // A proposal that isn't held was never shown here, so its rejection is no news.
        return this.decide(id, message.amendmentId, Rejected)
          ? this.tellOfChange(message, alert, 'amendment-rejected')
          : undefined;
      case 'ExternalConnectionAmendmentRetracted':
        // Updates the status without an alert. The void drops the answer of decide, which is of no
        // use here.
        return void this.decide(id, message.amendmentId, Retracted);
      case 'ExternalConnectionMembersAdded':
        this.renewPeople(id);
        // decide stands first because it must record the acceptance for everybody. With the
        // permission checked first, people without it would keep the proposal in its old status.
        return this.decide(id, message.externalConnectionAmendmentId, Accepted) &&
          this.may(Permission.CreateExternalConnectionMembership)
          ? this.tellOfChange(message, alert, 'memberships-changed')
          : undefined;
      case 'ExternalConnectionMembersRemoved':
        this.renewPeople(id);
        return this.tellOfChange(message, alert, 'memberships-changed');
      case 'ExternalConnectionActivityCreated':
        return this.connections.details.addActivity(id, message.externalConnectionActivityId);
    }
  }

  private async onCreated(
    message: ConnectionMessage<'ExternalConnectionCreated'>,
    alert: Alert,
  ): Promise<void> {
    const { externalConnectionId: id, org, recipientEmail } = message;
    const isInvited = this.isMe(recipientEmail);
    const isHere = org.id === this.orgId;
    // In the inviting org, the invited person and those who may read connections get it. Elsewhere
    // just the invited person does, through loadInvitation instead of the usual read. For others
    // this is false and nothing is requested.
    const connection = isHere
      ? (isInvited || this.may(Permission.ReadExternalConnection)) && (await this.read(id))
      : isInvited && (await this.read(id, false, this.connections.loadInvitation));
    // The others who have read the connection see it in their lists without an alert.
    if (connection && isInvited) {
      const messageType = 'external-connection-initiated';
      this.bus.publish('ShowExternalConnectionInvitationAlert', { ...alert, messageType });
    }
  }

  private async onAssociated(
    {
      externalConnectionId: id,
      principalOrgId,
      recipientName,
    }: ConnectionMessage<'ExternalConnectionAssociated'>,
    alert: Alert,
  ): Promise<void> {
    const held = this.held(id);
    const isElsewhere = principalOrgId !== undefined && principalOrgId !== this.orgId;
    // True when another org has taken the invitation and this org didn't send it. If A invites and
    // C accepts to take it, a person now in B stops here, while one in A goes on. An unknown
    // connection stops here as well.
    if (isElsewhere && held?.orgId !== this.orgId) {
      if (held) {
        // The person has taken their invitation into another org of theirs. This org may not read the connection any
        // more.
        this.connections.upsert({ ...held, externalOrgId: principalOrgId });
      }
      return;
    }
    // The email is compared with the copy held before the read, so the invited person counts even
    // without the permission.
    const concernsMe = this.may(Permission.ReadExternalConnection) || this.isMe(held?.recipientEmail);
    const connection = concernsMe && (await this.read(id));
    if (connection) {
      this.connections.loadProgress(id);
      // Just the org that was invited is asked to accept, and there just those who may.
      if (connection.externalOrgId === this.orgId && this.may(Permission.AcceptExternalConnection)) {
        const messageType = 'external-connection-associated';
        this.bus.publish('ShowExternalConnectionInvitationAlert', { ...alert, messageType, recipientName });
      }
    }
  }

  private async onAccepted(
    { externalConnectionId: id, principalOrgId }: ConnectionMessage<'ExternalConnectionAccepted'>,
    alert: Alert,
  ): Promise<void> {
    // Read without asking for a permission, since plain members need the connection too. The
    // status below comes from this read, not from the message.
    const connection = await this.read(id);
    if (!connection) {
      return;
    }
    const { externalOrgId, connectionStatus } = connection;
    const isPending = connectionStatus === ExternalConnectionStatus.Pending;
    if (isPending) {
      this.connections.loadProgress(id);
    }
    // Two orgs, two alerts. The invited org hears that the connection stands once it is no longer
    // pending. The inviting org hears of it while it is still pending and the other org was the
    // one to accept, because its own people may have to act then.
    if (externalOrgId === this.orgId) {
      if (!isPending && this.may(Permission.ReadExternalConnection)) {
        this.bus.publish('ShowExternalConnectionEstablished', alert);
      }
    } else if (
      isPending &&
      principalOrgId === externalOrgId &&
      this.may(Permission.AcceptExternalConnection)
    ) {
      const messageType = 'external-connection-accepted';
      this.bus.publish('ShowExternalConnectionInvitationAlert', { ...alert, messageType });
    }
  }

  /** Whoever has invited the other org learns that it doesn't want to. Their own org may also decline what it accepted. */
  private onDeclined(
    { principalOrgId }: ConnectionMessage<'ExternalConnectionDeclined'>,
    { id, externalConnectionId }: Alert,
  ): void {
    // Has to come before drop, which removes the copy that holds the inviter's email and the
    // names.
    const held = this.held(externalConnectionId);
    if (held && principalOrgId !== this.orgId && this.isMe(held.initiatedByUserEmail)) {
      // An org that was never associated has no record here, so the name given in the invitation
      // stands in.
      const orgName = held.externalOrg?.name ?? held.recipientOrgName;
      this.bus.publish('ShowExternalConnectionDeclined', { id, orgName });
    }
    this.drop(externalConnectionId);
  }

  private async onUpdated(
    message: ConnectionMessage<'ExternalConnectionUpdated'>,
    alert: Alert,
  ): Promise<void> {
    const { externalConnectionId: id, externalConnectionAmendmentId: amendmentId } = message;
    if (!(await this.read(id))) {
      return;
    }
    this.renewPeople(id);
    // An update without a proposal counts as known. One that stems from a proposal is marked as
    // accepted, and is told just if that proposal was held.
    const isKnown = !amendmentId || this.decide(id, amendmentId, Accepted);
    if (isKnown && this.may(Permission.UpdateExternalConnection)) {
      this.tellOfChange(message, alert, 'setting-updated');
    }
  }

  /**
   * Removes a connection that has ended from the screens. People who manage connections find it among the former ones.
   */
  private drop(id: string): void {
    // Removed at once, before the list is read again, so the screens don't wait for the request.
    // The reload isn't awaited.
    this.connections.remove(id);
    if (this.may(Permission.ReadExternalConnection)) {
      void this.connections.load();
    }
  }

  /** Nothing after a failure, or when the person has left the org meanwhile. */
  private async read(
    id: string,
    withAmendments = false,
    load: (id: string) => Promise<boolean> = () =>
      this.connections.getExternalConnection(id, withAmendments, false),
  ): Promise<ExternalConnection | undefined> {
    // Taken before the request starts. Taken afterwards, it would belong to whatever org is
    // current by then and prove nothing.
    const belongs = this.generation.ofCommand();
    const isThere = await load(id);
    // The loading function answers just whether it worked, so the connection itself comes from the
    // map.
    return isThere && belongs() ? this.held(id) : undefined;
  }

  /** People are read again only where somebody has looked at them. */
  private renewPeople(id: string): void {
    // Goes by the members' status, and leaves lists that were never asked for to their first load.
    if (untracked(() => this.connections.details.members.status(id)) !== 'not asked') {
      void this.connections.getExternalConnectionMemberships(id);
    }
  }

  private decide(id: string, amendmentId = '', status: ExternalConnectionAmendmentStatus): boolean {
    return this.connections.details.decide(id, amendmentId, status);
  }

  private tellOfChange(
    { principalOrgId }: Pick<ConnectionSocketMessage, 'principalOrgId'>,
    alert: Alert,
    what: ChangeOf<ConnectionChangeAlert['messageType']>,
  ): void {
    // People aren't alerted to what their own org has done.
    if (principalOrgId !== this.orgId) {
      this.bus.publish('ShowExternalConnectionAlert', {
        ...alert,
        messageType: `external-connection-${what}`,
      });
    }
  }

  private held(id: string): ExternalConnection | undefined {
    // Untracked like the other reads of signals here, so that handling a message inside a reactive
    // context doesn't make that context depend on them.
    return untracked(this.connections.map).get(id);
  }

  private get orgId(): string | undefined {
    return untracked(this.auth.currentOrgId);
  }

  private isMe(email: string | undefined): boolean {
    return isSameEmail(email, untracked(this.auth.currentUserEmail));
  }

  private may(permission: Permission): boolean {
    return untracked(this.auth.hasPermission(permission));
  }
}
