/** Why somebody couldn't join a call room. `Forbidden` means the room of an org that isn't theirs. */
export type CallRoomJoinReason = 'Forbidden' | 'NotInAudience' | 'NotFound' | 'Revoked' | 'Unknown';

const REASONS: Readonly<Record<number, CallRoomJoinReason>> = {
  403: 'NotInAudience',
  404: 'NotFound',
  410: 'Revoked',
};

/** A room's call that couldn't be joined. The file imports nothing, so that the calls and the rooms can share it. */
export class CallRoomJoinError extends Error {
  override readonly name = 'CallRoomJoinError';
  readonly reason: CallRoomJoinReason;

  constructor(
    readonly roomId: string,
    override readonly cause: unknown,
  ) {
    const reason = REASONS[(cause as { status?: number } | undefined)?.status ?? 0] ?? 'Unknown';
    super(`Failed to join call room (${reason})`);
    this.reason = reason;
  }
}
