import { CallParticipant } from '../../port/call-port';

/** Who shares a screen, by session. */
export interface ScreenSharers {
  /** The sessions in the order in which they began to share. */
  readonly screenSharerIds: readonly string[];
  /** The session whose screen shows by itself. */
  readonly latestSharerId: string | undefined;
  /** The session whose screen the person has chosen to see. */
  readonly selectedSharerId: string | undefined;
}

export const NO_SCREEN_SHARERS: ScreenSharers = {
  screenSharerIds: [],
  latestSharerId: undefined,
  selectedSharerId: undefined,
};

/** Follows who begins and ends sharing. The own screen doesn't take the place of another's. */
export function screenSharersAmong(
  { screenSharerIds, latestSharerId, selectedSharerId }: ScreenSharers,
  participants: readonly CallParticipant[],
): ScreenSharers {
  const sharing = participants.filter(({ publishedTracks }) => publishedTracks.includes('screenShare'));
  const isSharing = (id: string | undefined) => sharing.some(({ sessionId }) => sessionId === id);
  const ids = screenSharerIds.filter(isSharing);
  let latest =
    latestSharerId && !isSharing(latestSharerId)
      ? sharing.find(({ sessionId }) => ids.includes(sessionId))?.sessionId
      : latestSharerId;
  for (const { sessionId, isLocalParticipant } of sharing) {
    if (!ids.includes(sessionId)) {
      latest = isLocalParticipant && ids.length ? latest : sessionId;
      ids.push(sessionId);
    }
  }
  return {
    screenSharerIds: ids,
    latestSharerId: latest,
    selectedSharerId: isSharing(selectedSharerId) ? selectedSharerId : undefined,
  };
}
