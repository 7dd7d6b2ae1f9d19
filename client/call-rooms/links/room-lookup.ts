import { Service, inject } from '@angular/core';

import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { LoggerService } from '@client/core/logging/logger.service';
import { CallRoomOrg } from '@common/protocol/call-room-records';

import { CallRoomsApi } from '../api/call-rooms-api';

/** Finds the org of a room's link, for people in any org and for those without an account. */
@Service()
export class RoomLookup {
  private readonly api = inject(CallRoomsApi);
  private readonly logger = inject(LoggerService);

  /** The org of the room; nothing if it can't be found out in time. */
  find(roomId: string, patienceMs: number): Promise<CallRoomOrg | 'NotFound' | undefined> {
    let timer: ReturnType<typeof setTimeout>;
    const late = new Promise<undefined>((resolve) => {
      timer = setTimeout(() => resolve(undefined), patienceMs);
    });
    return Promise.race([this.read(roomId), late]).finally(() => clearTimeout(timer));
  }

  private async read(roomId: string) {
    try {
      const org = await this.api.getCallRoomOrg(roomId);
      return org.orgId ? org : undefined;
    } catch (error) {
      if (isHttpErrorResponse(error) && error.status === 404) {
        return 'NotFound';
      }
      this.logger.warn('[CallRooms] Call room org lookup failed', error);
      return undefined;
    }
  }
}
