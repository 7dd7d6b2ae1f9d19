import { randomUUID } from 'node:crypto';

import type { ChatMessage } from '@common/protocol/chat-records';

import { Chat } from '../../chat/chats/chat';
import { memberIdsOf } from '../../chat/members/members';
import { ServiceContext } from '../../core/context';

/**
 * Adds a call that is long over, started by the message's author, and returns its message. In a direct message,
 * whoever wasn't in it has missed it.
 */
export function pastCall(
  context: ServiceContext,
  chat: Chat,
  { userId: createdByUserId, ...message }: ChatMessage,
  minutes: number,
  userIds: readonly string[],
): ChatMessage {
  const { db } = context;
  const callId = randomUUID();
  const callSessionId = randomUUID();
  const endedDateTime = new Date(
    Date.parse(message.createdDateTime) + minutes * 60_000 + 21_000,
  ).toISOString();
  db.run(
    `INSERT INTO calls (id, org_id, chat_id, session_id, type, message_id, started_at, ended_at, peak)
     VALUES (?, ?, ?, ?, 'VideoCall', ?, ?, ?, ?)`,
    callId,
    chat.orgId,
    chat.id,
    callSessionId,
    message.id,
    message.createdDateTime,
    endedDateTime,
    userIds.length,
  );
  const rung = chat.type === 'Direct' ? memberIdsOf(context, chat.id) : [];
  for (const userId of new Set([...userIds, ...rung])) {
    db.run(
      'INSERT INTO call_participants (call_id, user_id, status) VALUES (?, ?, ?)',
      callId,
      userId,
      userIds.includes(userId) ? 'Left' : 'Missed',
    );
  }
  const ids = { callId, halvioCallId: callId, callSessionId };
  return {
    ...message,
    isBotMessage: true,
    body: [{ type: 'HalvioCallMessageBlock', ...ids, createdByUserId, endedDateTime }],
  };
}
