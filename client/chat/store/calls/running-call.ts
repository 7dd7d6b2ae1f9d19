import { CallSession } from '@common/protocol/call-records';
import { CallState } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

/** How many are in the running call of a chat. 0 also while its session hasn't been read yet. */
export function runningCallSize(
  { latestHalvioCall: call }: Pick<InternalChat, 'latestHalvioCall'>,
  sessions: ReadonlyMap<string, CallSession>,
): number {
  return call?.status === CallState.InProgress
    ? (sessions.get(call.latestCallSessionId ?? '')?.currentParticipantCount ?? 0)
    : 0;
}
