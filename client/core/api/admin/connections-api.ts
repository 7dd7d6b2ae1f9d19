/*
 * Turns operations on connections into single REST calls and hands back the promise of an
 * inherited helper, without state or caching of its own. Paths keep the literal [org] for the
 * current org, while ids go through the path tag, which percent-encodes them so that a slash in an
 * id can't add a segment. Settings, amendments, memberships, users and activity hang below the id
 * of their connection. Errors are not caught here, so a failed request reaches the caller as a
 * rejection.
 */
import { Service } from '@angular/core';

import {
  AcceptExternalConnectionRequest,
  CreateExternalConnectionRequest,
  ExternalConnectionActivity,
  ExternalConnectionAmendment,
  ExternalConnectionInNeed,
  ExternalConnectionMembership,
  ExternalOrgUser,
} from '@common/protocol/connection-records';
import { ExternalConnection, ExternalConnectionGroupsThatCanJoin } from '@common/protocol/org-records';

import { AdminApi } from '../admin-api';
import { path } from '../path';

/** The REST client of the connections between the current org and others. */
@Service()
export class ConnectionsApi extends AdminApi {
  getExternalConnections(): Promise<ExternalConnection[]> {
    return this.get('v1/orgs/[org]/externalConnections');
  }

  /**
   * The literal needsAttention stands where getExternalConnection puts an id. The result is typed
   * as ExternalConnectionInNeed, not as the ExternalConnection of the full list.
   */
  getExternalConnectionsThatNeedAttention(): Promise<ExternalConnectionInNeed[]> {
    return this.get('v1/orgs/[org]/externalConnections/needsAttention');
  }

  getExternalConnection(id: string): Promise<ExternalConnection> {
    return this.get(path`v1/orgs/[org]/externalConnections/${id}`);
  }

  /**
   * With returnLocationHeader the promise gives a string or undefined instead of a connection
   * record, so a caller must handle undefined before using the result.
   */
  createExternalConnection(connection: CreateExternalConnectionRequest): Promise<string | undefined> {
    return this.post('v1/orgs/[org]/externalConnections', connection, { returnLocationHeader: true });
  }

  acceptExternalConnection(id: string, settings: AcceptExternalConnectionRequest): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/externalConnections/${id}/accept`, settings);
  }

  /**
   * The decision lies in the path, so the body is just an empty object. This call goes through the
   * current org; ConnectionInvitationsApi has a counterpart whose path names no org.
   */
  declineExternalConnection(id: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/externalConnections/${id}/decline`, {});
  }

  deleteExternalConnection(id: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/externalConnections/${id}`);
  }

  /**
   * The body is the bare boolean, not an object with a field: false goes out as the JSON text
   * false. The switches for file uploads and nicknames work the same way.
   */
  setExternalConnectionAllowDirectMessages(id: string, allow: boolean): Promise<unknown> {
    return this.put(path`v1/orgs/[org]/externalConnections/${id}/allowDirectMessages`, allow);
  }

  setExternalConnectionAllowFileUploads(id: string, allow: boolean): Promise<unknown> {
    return this.put(path`v1/orgs/[org]/externalConnections/${id}/allowFileUploads`, allow);
  }

  setExternalConnectionAllowNicknames(id: string, allow: boolean): Promise<unknown> {
    return this.put(path`v1/orgs/[org]/externalConnections/${id}/allowNicknames`, allow);
  }

  /**
   * The setting is stored as a named value, not as a boolean, so the flag is translated first. For
   * id c/1 and false, this puts "SpecificUsers" to externalConnections/c%2F1/groupsThatCanJoin;
   * true sends the Everyone member instead.
   */
  setExternalConnectionAllowAllMembers(id: string, allowAll: boolean): Promise<unknown> {
    const { Everyone, SpecificUsers } = ExternalConnectionGroupsThatCanJoin;
    return this.put(
      path`v1/orgs/[org]/externalConnections/${id}/groupsThatCanJoin`,
      allowAll ? Everyone : SpecificUsers,
    );
  }

  getExternalConnectionAmendments(id: string): Promise<ExternalConnectionAmendment[]> {
    return this.get(path`v1/orgs/[org]/externalConnections/${id}/amendments`);
  }

  /**
   * An amendment is addressed by two ids, its connection's first. Both are plain strings, so the
   * compiler won't notice if they are swapped.
   */
  getExternalConnectionAmendment(id: string, amendmentId: string): Promise<ExternalConnectionAmendment> {
    return this.get(path`v1/orgs/[org]/externalConnections/${id}/amendments/${amendmentId}`);
  }

  acceptExternalConnectionAmendment(id: string, amendmentId: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/externalConnections/${id}/amendments/${amendmentId}/accept`, {});
  }

  rejectExternalConnectionAmendment(id: string, amendmentId: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/externalConnections/${id}/amendments/${amendmentId}/reject`, {});
  }

  retractExternalConnectionAmendment(id: string, amendmentId: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/externalConnections/${id}/amendments/${amendmentId}/retract`, {});
  }

  getExternalConnectionMemberships(id: string): Promise<ExternalConnectionMembership[]> {
    return this.get(path`v1/orgs/[org]/externalConnections/${id}/memberships`);
  }

  /**
   * Takes user ids, while deleteExternalConnectionMembership takes the id of a membership. The two
   * are different keys, so a user id from here can't simply be passed there.
   */
  createExternalConnectionMemberships(id: string, userIds: readonly string[]): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/externalConnections/${id}/memberships`, { userIds });
  }

  deleteExternalConnectionMembership(id: string, membershipId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/externalConnections/${id}/memberships/${membershipId}`);
  }

  /** The people of the other org. */
  getExternalConnectionUsers(id: string): Promise<ExternalOrgUser[]> {
    return this.get(path`v1/orgs/[org]/externalConnections/${id}/externalOrgUsers`);
  }

  /**
   * A POST that reads: the ids travel in the body, which keeps a long list out of the address.
   * Unlike getExternalConnectionUsers, it names the people it wants.
   */
  searchExternalOrgUsers(id: string, userIds: readonly string[]): Promise<ExternalOrgUser[]> {
    return this.post(path`v1/orgs/[org]/externalConnections/${id}/externalOrgUsers/search`, { userIds });
  }

  /**
   * Both numbers are required and go into the query as given, without a default or a cap: top 20
   * and skip 40 become top=20&skip=40.
   */
  getExternalConnectionActivity(
    id: string,
    top: number,
    skip: number,
  ): Promise<ExternalConnectionActivity[]> {
    return this.get(path`v1/orgs/[org]/externalConnections/${id}/activity`, { params: { top, skip } });
  }

  getExternalConnectionActivityById(id: string, activityId: string): Promise<ExternalConnectionActivity> {
    return this.get(path`v1/orgs/[org]/externalConnections/${id}/activity/${activityId}`);
  }
}
