import { randomUUID } from 'node:crypto';

import type { CallType } from '@common/protocol/call-records';

import { nextTime } from '../chat/clock';
import { memberIdsOf } from '../chat/members/members';
import { findMessages, saveMessage } from '../chat/messages/message';
import { Conversation, announceChangedMessage, postMessage } from '../chat/messages/posting';
import { ServiceContext } from '../core/context';
import { found } from '../core/http-error';
import { Work, ownWork } from '../core/work';
import { Talk, callById, findCalls, isActive, isIn, participantsOf, runningCallOfRoom } from './call';
import { announceSession, chatOf, tellCall } from './call-events';
import { endRinging, giveUpRinging, peopleAmong, ring } from './ringing';
import { Room, roomById } from './rooms/room';
import { visitorsIn } from './rooms/visitor';

/** How long whoever starts a call or enters a room may take until their line is open. */
const ARRIVAL_TIME_MS = 20_000;
/** How long visitors wait for a member: after a reload of the page people have to join again by hand. */
const WITHOUT_MEMBERS_MS = 30_000;

/** Starts the call of a chat in which none is running. Whoever starts it counts as being in it at once. */
export function startCall(work: Work, conversation: Conversation, userId: string, type: CallType): string {
  const { chat } = conversation;
  const { context } = work;
  const [id, sessionId] = [randomUUID(), randomUUID()];
  const { id: messageId } = postMessage(work, conversation, {
    body: [
      {
        type: 'HalvioCallMessageBlock',
        callId: id,
        halvioCallId: id,
        callSessionId: sessionId,
        createdByUserId: userId,
      },
    ],
    isBotMessage: true,
  });
  const { orgId, id: chatId } = chat;
  const call = open(work, { id, orgId, chatId, roomId: null, sessionId, type, messageId });
  enterCall(work, call, userId);
  if (chat.type === 'Direct') {
    const others = memberIdsOf(context, chat.id).filter((id) => id !== userId);
    ring(work, call, peopleAmong(context, chat.orgId, others), { callerId: userId, isInvite: false });
  }
  return id;
}

/** Lets somebody into the call of a room, which starts with whoever comes first. Nobody is rung. */
export function enterRoom(work: Work, { id: roomId, orgId, type }: Room, userId: string): Talk {
  const running = runningCallOfRoom(work.context.db, roomId);
  const isNew = { id: randomUUID(), sessionId: randomUUID(), chatId: null, messageId: null };
  const call = running ?? open(work, { ...isNew, orgId, roomId, type });
  enterCall(work, call, userId);
  return call;
}

function open(work: Work, call: Omit<Talk, 'startedAt' | 'endedAt' | 'peak'>): Talk {
  const { db } = work.context;
  db.run(
    `INSERT INTO calls (id, org_id, chat_id, room_id, session_id, type, message_id, started_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
    call.id,
    call.orgId,
    call.chatId,
    call.roomId,
    call.sessionId,
    call.type,
    call.messageId,
    nextTime(),
  );
  tellCall(work, call, { type: 'HalvioCallStarted', callSessionId: call.sessionId });
  return found(callById(db, call.id));
}

const isInCall = ({ db }: ServiceContext, userId: string): boolean =>
  db.get(`SELECT 1 FROM call_participants WHERE user_id = ? AND status = 'Active'`, userId) !== undefined;

/** Called when somebody is in the call, whether they answer, join or come again. */
export function enterCall(work: Work, call: Talk, userId: string): void {
  const { context } = work;
  if (isIn(context.db, call.id, userId)) {
    return;
  }
  const wasBusy = isInCall(context, userId);
  endRinging(work, call, userId, 'Active');
  context.db.run(
    `INSERT INTO call_participants (call_id, user_id, status, entered_at) VALUES (?, ?, 'Active', ?)
     ON CONFLICT (call_id, user_id) DO UPDATE SET status = 'Active', entered_at = excluded.entered_at`,
    call.id,
    userId,
    new Date().toISOString(),
  );
  context.db.run(
    'UPDATE calls SET peak = max(peak, ?), deserted_at = NULL WHERE id = ?',
    participantsOf(context.db, call.id).filter(isActive).length,
    call.id,
  );
  announceSession(work, call);
  if (!wasBusy) {
    work.publish({ orgId: call.orgId }, { type: 'UserIsInCallUpdated', userId, isInCall: true });
  }
}

/**
 * Called when somebody has left. Without anybody left, the call is over; visitors wait a little for a member to come
 * back.
 */
export function exitCall(work: Work, call: Talk, userId: string): void {
  const { context } = work;
  context.db.run(
    `UPDATE call_participants SET status = 'Left' WHERE call_id = ? AND user_id = ?`,
    call.id,
    userId,
  );
  if (participantsOf(context.db, call.id).some(isActive)) {
    giveUpRinging(work, call, userId);
    announceSession(work, call);
  } else if (visitorsIn(context.db, call.id) > 0 && !isShut(context, call)) {
    context.db.run('UPDATE calls SET deserted_at = ? WHERE id = ?', new Date().toISOString(), call.id);
    announceSession(work, call);
  } else {
    endCall(work, call);
  }
  if (!isInCall(context, userId)) {
    work.publish({ orgId: call.orgId }, { type: 'UserIsInCallUpdated', userId, isInCall: false });
  }
}

/** Whether the call's room was deleted, so that nobody can come back into it. */
const isShut = ({ db }: ServiceContext, { roomId }: Talk): boolean =>
  !roomId || Boolean(roomById(db, roomId)?.revokedAt);

/** Ends calls to which no member has come back in time, or that the last visitor has left, too. */
export function endDeserted(context: ServiceContext): void {
  const since = new Date(Date.now() - WITHOUT_MEMBERS_MS).toISOString();
  findCalls(
    context.db,
    `ended_at IS NULL AND deserted_at NOT NULL AND (deserted_at < ? OR NOT EXISTS (
       SELECT 1 FROM call_lines WHERE call_id = calls.id))`,
    since,
  ).forEach((call) => context.db.transaction(() => endCall(ownWork(context), call)));
}

function endCall(work: Work, call: Talk): void {
  const { db } = work.context;
  giveUpRinging(work, call);
  const endedAt = nextTime();
  db.run('UPDATE calls SET ended_at = ? WHERE id = ?', endedAt, call.id);
  announceSession(work, call);
  tellCall(work, call, { type: 'HalvioCallEnded' });
  const [message] = findMessages(db, 'id = ?', call.messageId ?? '');
  const chat = chatOf(db, call);
  if (message && chat) {
    saveMessage(db, {
      ...message,
      body: message.body.map((block) => ({ ...block, endedDateTime: endedAt })),
    });
    announceChangedMessage(work, chat, message.id);
  }
}

/** Called when somebody doesn't want to come: they have heard it ring, or gave up before their line was open. */
export function declineCall(work: Work, call: Talk, userId: string): void {
  const { db } = work.context;
  if (endRinging(work, call, userId, 'Rejected')) {
    announceSession(work, call);
  } else if (
    isIn(db, call.id, userId) &&
    !db.get('SELECT 1 FROM call_lines WHERE call_id = ? AND user_id = ?', call.id, userId)
  ) {
    exitCall(work, call, userId);
  }
}

/** Lets go of people who count as being in a call, and whose line never opened. */
export function dropAbsent(context: ServiceContext): void {
  const absent = context.db.all<{ call_id: string; user_id: string }>(
    `SELECT call_id, user_id FROM call_participants JOIN calls ON id = call_id
     WHERE status = 'Active' AND ended_at IS NULL AND entered_at < ?
       AND NOT EXISTS (SELECT 1 FROM call_lines
         WHERE call_lines.call_id = calls.id AND call_lines.user_id = call_participants.user_id)`,
    new Date(Date.now() - ARRIVAL_TIME_MS).toISOString(),
  );
  for (const { call_id: callId, user_id: userId } of absent) {
    const call = callById(context.db, callId);
    if (call) {
      context.db.transaction(() => exitCall(ownWork(context), call, userId));
    }
  }
}
