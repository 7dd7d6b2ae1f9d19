import { Service } from '@angular/core';

import { HalvioRequest } from '@common/protocol/chat-records';

import { FeatureApi } from '../feature-api';
import { path } from '../path';
import { ChatReference, channelPath, spacePath } from './chat-paths';

export type RoleRequest = Pick<HalvioRequest['request'], 'type' | 'requestedRole' | 'targetUserId'>;

export interface RequestAnswer {
  /** Whether nothing was changed, because the person has another role by now than the request names. */
  readonly isOutdated: boolean;
}

/** The REST client of requests for another role in a channel or space. */
@Service()
export class RoleRequestsApi extends FeatureApi {
  getHalvioRequests(): Promise<HalvioRequest[]> {
    return this.get('v1/orgs/[org]/halvioRequests', { params: { $filter: "Status eq 'Pending'" } });
  }

  createChannelRequest(channel: ChatReference, request: RoleRequest): Promise<string | undefined> {
    return this.post(`${channelPath(channel)}/requests`, request, { returnLocationHeader: true });
  }

  approveChannelRequest(channel: ChatReference, requestId: string): Promise<RequestAnswer | null> {
    return this.post(channelPath(channel) + path`/requests/${requestId}/approve`, null);
  }

  denyChannelRequest(channel: ChatReference, requestId: string): Promise<RequestAnswer | null> {
    return this.post(channelPath(channel) + path`/requests/${requestId}/deny`, null);
  }

  createSpaceRequest(spaceId: string, request: RoleRequest): Promise<string | undefined> {
    return this.post(`${spacePath(spaceId)}/requests`, request, { returnLocationHeader: true });
  }

  approveSpaceRequest(spaceId: string, requestId: string): Promise<RequestAnswer | null> {
    return this.post(spacePath(spaceId) + path`/requests/${requestId}/approve`, null);
  }

  denySpaceRequest(spaceId: string, requestId: string): Promise<RequestAnswer | null> {
    return this.post(spacePath(spaceId) + path`/requests/${requestId}/deny`, null);
  }
}
