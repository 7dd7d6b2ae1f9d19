import type { CallSocketMessage } from '@client/core/records/call-records';

import { Work, tellUsers } from '../core/work';
import { chatById } from '../chat/chats/chat';
import { memberIdsOf } from '../chat/members/members';
import { ChatCall, callById, participantsOf, sessionRecord } from './call';

type EventFields<Message> = Message extends unknown ? Omit<Message, 'callId' | 'channelId'> : never;

/** Tells the members of the call's chat, and those who were invited from elsewhere. */
export function tellCall(work: Work, call: ChatCall, event: EventFields<CallSocketMessage>): void {
  tellUsers(work, hearersOf(work, call), {
    ...event,
    callId: call.id,
    channelId: call.chatId,
  } as CallSocketMessage);
}

/** Tells how the session is at the moment at which the event goes out. */
export function announceSession(work: Work, call: ChatCall): void {
  const { db } = work.context;
  tellUsers(work, hearersOf(work, call), () => {
    const { id, halvioCallId, ...session } = sessionRecord(db, callById(db, call.id) ?? call);
    return {
      type: 'HalvioCallSessionUpdated',
      callSessionId: id,
      callId: halvioCallId,
      channelId: call.chatId,
      ...session,
    };
  });
}

function hearersOf({ context }: Work, { id, chatId }: ChatCall): ReadonlySet<string> {
  const chat = chatById(context.db, chatId);
  return new Set([
    ...memberIdsOf(context, chat?.membersId ?? chatId),
    ...participantsOf(context.db, id).map(({ userId }) => userId),
  ]);
}
