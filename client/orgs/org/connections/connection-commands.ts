/*
 * Sends the commands on connections between orgs and shows their toasts. The public methods pair a
 * request with its texts and pass both to run, which hands them to the shared Commands. No method
 * returns the service's answer or writes state: the results come in as socket messages, which
 * ConnectionEvents turns into state. A caller that awaits a method therefore knows that the
 * request went through, not that the screen already shows it.
 */
import { Service, inject } from '@angular/core';

import { ConnectionInvitationsApi } from '@client/core/api/admin/connection-invitations-api';
import { ConnectionsApi } from '@client/core/api/admin/connections-api';
import { Command, Commands } from '@client/core/facade/commands';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { AcceptExternalConnectionRequest, NewExternalConnection } from '@common/protocol/connection-records';

import { OrgsFacade } from '../orgs.facade';

/**
 * Shared by the four switches below, so a toast doesn't tell which of the settings was changed.
 */
const SETTINGS = {
  success: 'Updated external connection settings',
  failure: 'Failed to update external connection settings',
};

/**
 * What people do with connections between orgs. Nothing changes here until the service says so, which it also tells
 * whoever has acted. Each promise rejects after a failure, whose toast has been shown then.
 */
@Service()
export class ConnectionCommands {
  private readonly api = inject(ConnectionsApi);
  private readonly invitations = inject(ConnectionInvitationsApi);
  private readonly location = inject(LocationConfigService);
  /**
   * Bound to the generation of OrgsFacade, so that these commands go by the same one as the facade
   * and not by a counter of their own.
   */
  private readonly commands = new Commands(inject(OrgsFacade).generation);

  async createExternalConnection(connection: NewExternalConnection): Promise<void> {
    const { externalConnectionDiscoveryBase, prNumber } = this.location;
    // With the pr number 12 the address ends in '?pr_number=12'. Without one the base is sent
    // unchanged. The base must not have a query of its own, as the parameter is appended with a
    // question mark.
    const discoveryRedirectUrl = externalConnectionDiscoveryBase + (prNumber ? `?pr_number=${prNumber}` : '');
    // The redirect address comes after the spread, so it wins over one in the given connection.
    // There is no success text here, just one for failure.
    await this.run(() => this.api.createExternalConnection({ ...connection, discoveryRedirectUrl }), {
      failure: 'Failed to create external connection',
    });
  }

  /** Names the org that takes an invitation. */
  async associateExternalConnection(id: string, orgId: string): Promise<void> {
    // This one goes through the invitations API, unlike the other commands, which use the
    // connections API.
    await this.run(() => this.invitations.associateExternalConnection(id, orgId), {
      success: 'Associated external connection',
      failure: 'Failed to associate external connection',
    });
  }

  async acceptExternalConnection(id: string, settings: AcceptExternalConnectionRequest): Promise<void> {
    await this.run(() => this.api.acceptExternalConnection(id, settings), {
      success: 'Accepted external connection',
      failure: 'Failed to accept external connection',
    });
  }

  async declineExternalConnection(id: string): Promise<void> {
    await this.run(() => this.api.declineExternalConnection(id), {
      success: 'Declined external connection',
      failure: 'Failed to decline external connection',
    });
  }

  /** Ends a connection, or takes an invitation back. */
  async deleteExternalConnection(id: string): Promise<void> {
    await this.run(() => this.api.deleteExternalConnection(id), {
      success: 'Deleted external connection',
      failure: 'Failed to delete external connection',
    });
  }

  /**
   * The four switches send one setting each, so changing one can't carry along a stale value of
   * another.
   */
  async updateExternalConnectionAllowAllMembers(id: string, allow: boolean): Promise<void> {
    await this.run(() => this.api.setExternalConnectionAllowAllMembers(id, allow), SETTINGS);
  }

  async updateExternalConnectionAllowDirectMessages(id: string, allow: boolean): Promise<void> {
    await this.run(() => this.api.setExternalConnectionAllowDirectMessages(id, allow), SETTINGS);
  }

  async updateExternalConnectionAllowFileUploads(id: string, allow: boolean): Promise<void> {
    await this.run(() => this.api.setExternalConnectionAllowFileUploads(id, allow), SETTINGS);
  }

  async updateExternalConnectionAllowNicknames(id: string, allow: boolean): Promise<void> {
    await this.run(() => this.api.setExternalConnectionAllowNicknames(id, allow), SETTINGS);
  }

  async createExternalConnectionMemberships(id: string, userIds: readonly string[]): Promise<void> {
    // No success text is given, so a caller that wants to confirm the new members has to do it
    // after the promise resolves.
    await this.run(() => this.api.createExternalConnectionMemberships(id, userIds), {
      failure: 'Failed to add external connection members',
    });
  }

  async deleteExternalConnectionMembership(id: string, membershipId: string): Promise<void> {
    await this.run(() => this.api.deleteExternalConnectionMembership(id, membershipId), {
      success: 'Deleted external connection membership',
      failure: 'Failed to delete external connection membership',
    });
  }

  async acceptExternalConnectionAmendment(id: string, amendmentId: string): Promise<void> {
    // The three answers to a proposal need both ids, as proposals are addressed within their
    // connection. The proposal's status in the state changes when the matching event reaches
    // ConnectionEvents.
    await this.run(() => this.api.acceptExternalConnectionAmendment(id, amendmentId), {
      success: 'Accepted external connection amendment',
      failure: 'Failed to accept external connection amendment',
    });
  }

  async rejectExternalConnectionAmendment(id: string, amendmentId: string): Promise<void> {
    await this.run(() => this.api.rejectExternalConnectionAmendment(id, amendmentId), {
      success: 'Rejected external connection amendment',
      failure: 'Failed to reject external connection amendment',
    });
  }

  async retractExternalConnectionAmendment(id: string, amendmentId: string): Promise<void> {
    await this.run(() => this.api.retractExternalConnectionAmendment(id, amendmentId), {
      success: 'Retracted external connection amendment',
      failure: 'Failed to retract external connection amendment',
    });
  }

  /**
   * Takes send as a function, not a promise, so that Commands decides when the request starts.
   */
  private async run(
    send: () => Promise<unknown>,
    toasts: Pick<Command, 'success' | 'failure'>,
  ): Promise<void> {
    // The answer is dropped, which keeps callers from relying on it. The await passes a rejection
    // on to them.
    await this.commands.run({ send, ...toasts });
  }
}
