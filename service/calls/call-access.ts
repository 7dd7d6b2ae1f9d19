import type { CallEnding } from '@common/calls/call-relay';

import { liveSession } from '../accounts/sessions/sessions';
import { sign, verify } from '../accounts/sessions/tokens';
import { chatById } from '../chat/chats/chat';
import { memberIdsOf, roleIn } from '../chat/members/members';
import { connectionsAllow } from '../connections/allowances';
import { ServiceContext } from '../core/context';
import { Database } from '../core/database';
import { Talk, isActive, participantsOf } from './call';
import { chatOf } from './call-events';
import { roomById } from './rooms/room';
import { mayJoin } from './rooms/room-access';
import { isAdmitted } from './rooms/visitor';

/**
 * The lifetime of a call's token: long enough to open the line or to come back to it, which gets a new token in time.
 */
const TOKEN_LIFETIME = '3m';

/** What a call's token stands for: one person in one call, signed in with one session, or a visitor. */
export interface Grant {
  readonly callId: string;
  readonly userId: string;
  /** The session of the sign-in. Visitors have none. */
  readonly signInId: string | null;
}

export const signGrant = (db: Database, { callId, userId, signInId }: Grant): Promise<string> =>
  sign(db, 'call', { callId, userId, signInId }, TOKEN_LIFETIME);

export const readGrant = (db: Database, token: string): Promise<Grant | undefined> =>
  verify<Grant>(db, 'call', token);

/**
 * Members of the call's chat may be in it, and whoever was rung into it, for as long as it lasts. A room's call is
 * open to whoever may join the room, and those who are in it stay, whatever becomes of the room.
 */
export function mayBeIn(context: ServiceContext, call: Talk, userId: string): boolean {
  const chat = chatOf(context.db, call);
  const room = call.roomId ? roomById(context.db, call.roomId) : undefined;
  return (
    (chat !== undefined && roleIn(context, chat.membersId, userId) !== undefined) ||
    (room !== undefined && !room.revokedAt && mayJoin(context, room, userId)) ||
    participantsOf(context.db, call.id).some(
      (one) => one.userId === userId && (one.isInvitee || (room && isActive(one))),
    )
  );
}

/** Whether nobody may talk any more where the call is. */
function isClosed(context: ServiceContext, call: Talk): boolean {
  const chat = chatOf(context.db, call);
  const channel = chat && chatById(context.db, chat.membersId);
  return Boolean(
    chat?.archivedAt ||
    channel?.archivedAt ||
    (channel?.type === 'Direct' &&
      !connectionsAllow(context, memberIdsOf(context, channel.id), 'allowDirectMessages')),
  );
}

/** Why the holder of a token can't be in their call; nothing if they can. */
export function refusalOf(
  context: ServiceContext,
  call: Talk | undefined,
  { userId, signInId }: Grant,
): CallEnding | undefined {
  if (!call || call.endedAt || isClosed(context, call)) {
    return 'ended';
  }
  // The session of somebody who has only visited the org goes on in their own.
  const isAllowed = signInId
    ? liveSession(context.db, signInId)?.userId === userId && mayBeIn(context, call, userId)
    : isAdmitted(context.db, userId, call.id);
  return isAllowed ? undefined : 'not-allowed';
}
