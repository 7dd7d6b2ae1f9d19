import { Service } from '@angular/core';

import { ChatReference, channelPath, isChannel } from '@client/core/api/chat/chat-paths';
import { FeatureApi } from '@client/core/api/feature-api';
import { path } from '@client/core/api/path';
import { CallRecord, CallTokenRecord, CallType } from '@common/protocol/call-records';
import { CallRoomEntrance } from '@common/protocol/call-room-records';

/** Names a call, which may lie in another org. Without an id it is the one that runs in the chat. */
export interface CallAddress {
  readonly callId?: string;
  readonly orgId?: string;
}

/** A channel has a single call; every other chat has a list of them. */
function callPath(chat: ChatReference, { callId = '', orgId }: CallAddress = {}): string {
  const inCurrentOrg = isChannel(chat)
    ? `${channelPath(chat)}/call`
    : path`v1/orgs/[org]/internalchats/${chat.id}/calls/${callId}`;
  return orgId ? inCurrentOrg.replace('[org]', () => encodeURIComponent(orgId)) : inCurrentOrg;
}

/** The REST client of calls: starting one, and the tokens that open it. */
@Service()
export class CallsApi extends FeatureApi {
  /** Answers with the call's id: that of the running one, if somebody was faster. */
  startCall(chat: ChatReference, callType: CallType): Promise<string | undefined> {
    const calls = isChannel(chat)
      ? `${channelPath(chat)}/call`
      : path`v1/orgs/[org]/internalchats/${chat.id}/calls`;
    return this.post(calls, { callType }, { returnLocationHeader: true });
  }

  joinCall(chat: ChatReference, address?: CallAddress): Promise<CallTokenRecord> {
    return this.get(`${callPath(chat, address)}/token`);
  }

  getCall(chat: ChatReference, address?: CallAddress): Promise<CallRecord | null> {
    return this.get(callPath(chat, address));
  }

  /** The token for a person who was rung into a call, since they needn't be in its chat. */
  getCallTokenById(
    callId: string,
    orgId?: string,
  ): Promise<Pick<CallTokenRecord, 'token'> & Pick<CallRecord, 'callType'>> {
    const org = orgId ? path`v1/orgs/${orgId}` : 'v1/orgs/[org]';
    return this.get(org + path`/calls/${callId}/token`);
  }

  /** Enters the room's call. The first person who comes starts it. */
  joinCallRoom(roomId: string): Promise<CallRoomEntrance> {
    return this.post(path`v1/orgs/[org]/callRooms/${roomId}/join`, null);
  }

  /** The person's own token, which opens no call. */
  getStreamToken(): Promise<Pick<CallTokenRecord, 'token'>> {
    return this.get('v1/orgs/[org]/stream/token');
  }

  /** Rings people of the org into a call. Refused with 410 once it has ended. */
  inviteToCall(callId: string, userIds: readonly string[]): Promise<void> {
    return this.post(path`v1/orgs/[org]/calls/${callId}/invitees`, { userIds });
  }
}
