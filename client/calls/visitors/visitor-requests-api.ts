import { Service } from '@angular/core';

import { FeatureApi } from '@client/core/api/feature-api';
import { path } from '@client/core/api/path';
import { VisitorRequest } from '@common/protocol/call-room-records';

/** The room whose call a person is in. Its org needn't be the open one. */
export interface CallRoomAddress {
  readonly id: string;
  readonly orgId: string;
}

const roomPath = ({ id, orgId }: CallRoomAddress) => path`v1/orgs/${orgId}/callRooms/${id}`;

/** The REST client for people in a room's call, who decide about its visitors. */
@Service()
export class VisitorRequestsApi extends FeatureApi {
  async getPendingVisitorRequests(room: CallRoomAddress): Promise<readonly VisitorRequest[]> {
    const params = { status: 'Pending' };
    return (
      (await this.get<readonly VisitorRequest[] | null>(`${roomPath(room)}/visitorRequests`, { params })) ??
      []
    );
  }

  admitVisitor(room: CallRoomAddress, requestId: string): Promise<void> {
    return this.post(roomPath(room) + path`/visitorRequests/${requestId}/admit`, null);
  }

  declineVisitor(room: CallRoomAddress, requestId: string): Promise<void> {
    return this.post(roomPath(room) + path`/visitorRequests/${requestId}/decline`, null);
  }

  removeVisitor(room: CallRoomAddress, userId: string): Promise<void> {
    return this.post(roomPath(room) + path`/visitors/${userId}/remove`, null);
  }
}
