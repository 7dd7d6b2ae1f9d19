import { Service } from '@angular/core';

import { FeatureApi } from '@client/core/api/feature-api';
import { path } from '@client/core/api/path';
import { CallRoom, CallRoomOrg, CallRoomPatch, NewCallRoom } from '@common/protocol/call-room-records';

/** The REST client of call rooms. */
@Service()
export class CallRoomsApi extends FeatureApi {
  async getCallRooms(): Promise<readonly CallRoom[]> {
    return (await this.get<readonly CallRoom[] | null>('v1/orgs/[org]/callRooms')) ?? [];
  }

  getCallRoom(roomId: string): Promise<CallRoom> {
    return this.get(path`v1/orgs/[org]/callRooms/${roomId}`);
  }

  /** Answers with the new room's id. */
  createCallRoom(room: NewCallRoom): Promise<string | undefined> {
    return this.post('v1/orgs/[org]/callRooms', room, { returnLocationHeader: true });
  }

  updateCallRoom(roomId: string, changes: CallRoomPatch): Promise<void> {
    return this.patch(path`v1/orgs/[org]/callRooms/${roomId}`, changes);
  }

  revokeCallRoom(roomId: string): Promise<void> {
    return this.delete(path`v1/orgs/[org]/callRooms/${roomId}`);
  }

  /** The org of a room's link. Works for everybody, also without an account. */
  getCallRoomOrg(roomId: string): Promise<CallRoomOrg> {
    return this.get(path`v1/callRooms/${roomId}/org`);
  }
}
