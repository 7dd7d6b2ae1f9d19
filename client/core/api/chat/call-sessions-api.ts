import { Service } from '@angular/core';

import { CallSession } from '@common/protocol/call-records';

import { FeatureApi } from '../feature-api';
import { path } from '../path';
import { ChatReference, channelPath, chatPath, isChannel } from './chat-paths';

/** The REST client of the talks that a chat's messages and lists tell of. */
@Service()
export class CallSessionsApi extends FeatureApi {
  /** A channel has one call, other chats have a list of them. */
  getCallSession(chat: ChatReference, callId: string, sessionId: string): Promise<CallSession> {
    return this.get(
      isChannel(chat)
        ? channelPath(chat) + path`/call/sessions/${sessionId}`
        : chatPath(chat) + path`/calls/${callId}/sessions/${sessionId}`,
    );
  }
}
