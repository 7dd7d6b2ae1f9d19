import type { CallSocketMessage } from '@common/protocol/call-records';

import { Chat, chatById } from '../chat/chats/chat';
import { memberIdsOf } from '../chat/members/members';
import { Database } from '../core/database';
import { Work, tellUsers } from '../core/work';
import { Talk, callById, participantsOf, placeOf, sessionRecord } from './call';
import { roomById } from './rooms/room';
import { announceRoom } from './rooms/room-events';

type EventFields<Message> = Message extends unknown
  ? Omit<Message, 'callId' | 'channelId' | 'callRoomId'>
  : never;

/** The chat of a call, unless that belongs to a room. */
export const chatOf = (db: Database, { chatId }: Pick<Talk, 'chatId'>): Chat | undefined =>
  chatId ? chatById(db, chatId) : undefined;

/** Tells the members of the call's chat, and those who have come or were invited from elsewhere. */
export function tellCall(work: Work, call: Place, event: EventFields<CallSocketMessage>): void {
  tellUsers(work, hearersOf(work, call), {
    ...event,
    callId: call.id,
    ...placeOf(call),
  } as CallSocketMessage);
}

/** Tells how the session is at the moment at which the event goes out. */
export function announceSession(work: Work, call: Talk): void {
  const { db } = work.context;
  tellUsers(work, hearersOf(work, call), () => {
    const { id, halvioCallId, ...session } = sessionRecord(db, callById(db, call.id) ?? call);
    return {
      type: 'HalvioCallSessionUpdated',
      callSessionId: id,
      callId: halvioCallId,
      ...placeOf(call),
      ...session,
    };
  });
  const room = call.roomId && roomById(db, call.roomId);
  if (room) {
    announceRoom(work, room, 'CallRoomUpdated');
  }
}

type Place = Pick<Talk, 'id' | 'chatId' | 'roomId'>;

function hearersOf({ context }: Work, call: Place): ReadonlySet<string> {
  const chat = chatOf(context.db, call);
  return new Set([
    ...(chat ? memberIdsOf(context, chat.membersId) : []),
    ...participantsOf(context.db, call.id)
      // Whoever has lost the chat is told no more of who talks there.
      .filter(({ isInvitee }) => !chat || isInvitee)
      .map(({ userId }) => userId),
  ]);
}
