import { CallKind } from '@common/calls/call-relay';

import { CallParticipant } from '../port/call-port';

/** Answers small questions about calls, participants and devices for several parts of the call. */
export class CallHelpers {
  static isAudioOnlyCall(call: { readonly type: CallKind } | undefined): boolean {
    return call?.type === 'audio_call';
  }

  /** Compares ids of devices. None, an empty one and `default` all leave the choice to the browser. */
  static isSameDevice(first: string | undefined, second: string | undefined): boolean {
    return (first || 'default') === (second || 'default');
  }

  /** When somebody has joined, in milliseconds since 1970; 0 if that is unknown. */
  static joinedAtMs(joinedAt: CallParticipant['joinedAt']): number {
    return joinedAt ? joinedAt.seconds * 1000 + joinedAt.nanos / 1_000_000 : 0;
  }

  static isVisitor({ custom }: Pick<CallParticipant, 'custom'>): boolean {
    return custom.isVisitor === true;
  }

  static avatarColor({ custom }: Pick<CallParticipant, 'custom'>): number {
    return custom.avatarColor ?? 0;
  }

  /**
   * Chooses whom the free tiles of the grid show. Those who are shown already stay where they are, and whoever
   * displaces somebody takes exactly that place.
   */
  static assignGridSlots(
    previous: readonly string[],
    candidates: readonly string[],
    capacity: number,
    rank: Readonly<Record<string, number>>,
  ): string[] {
    const rankOf = (id: string) => rank[id] ?? -1;
    const shown = new Set(previous);
    const chosen = [...candidates]
      .sort((a, b) => rankOf(b) - rankOf(a) || Number(shown.has(b)) - Number(shown.has(a)))
      .slice(0, Math.max(0, capacity));
    const newcomers = chosen.filter((id) => !shown.has(id));
    const kept = previous.flatMap((id) => (chosen.includes(id) ? id : (newcomers.shift() ?? [])));
    return [...kept, ...newcomers];
  }
}
