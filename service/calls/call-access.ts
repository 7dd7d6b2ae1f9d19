import type { CallEnding } from '@common/calls/call-relay';

import { liveSession } from '../accounts/sessions/sessions';
import { sign, verify } from '../accounts/sessions/tokens';
import { chatById } from '../chat/chats/chat';
import { roleIn } from '../chat/members/members';
import { ServiceContext } from '../core/context';
import { Database } from '../core/database';
import { ChatCall, participantsOf } from './call';

/** Long enough to open the line or to come back to it, which gets a new token in time. */
const TOKEN_LIFETIME = '3m';

/** What a call's token stands for: one person in one call, signed in with one session. */
export interface Grant {
  readonly callId: string;
  readonly userId: string;
  readonly signInId: string;
}

export const signGrant = (db: Database, { callId, userId, signInId }: Grant): Promise<string> =>
  sign(db, 'call', { callId, userId, signInId }, TOKEN_LIFETIME);

export const readGrant = (db: Database, token: string): Promise<Grant | undefined> =>
  verify<Grant>(db, 'call', token);

/** Members of the call's chat may be in it, and whoever was rung into it, for as long as it lasts. */
export function mayBeIn(context: ServiceContext, call: ChatCall, userId: string): boolean {
  const chat = chatById(context.db, call.chatId);
  return (
    (chat !== undefined && roleIn(context, chat.membersId, userId) !== undefined) ||
    participantsOf(context.db, call.id).some((one) => one.userId === userId && one.isInvitee)
  );
}

/** Why the holder of a token can't be in their call; nothing if they can. */
export function refusalOf(
  context: ServiceContext,
  call: ChatCall | undefined,
  { userId, signInId }: Grant,
): CallEnding | undefined {
  if (!call || call.endedAt || chatById(context.db, call.chatId)?.archivedAt) {
    return 'ended';
  }
  return liveSession(context.db, signInId) && mayBeIn(context, call, userId) ? undefined : 'not-allowed';
}
