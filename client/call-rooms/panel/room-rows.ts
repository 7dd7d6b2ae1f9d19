import { StringUtils } from '@client/core/utils/string-utils';
import { AudienceEntry, toAudienceEntry } from '@client/orgs/audience/audience-entry';
import {
  audienceSummary,
  audienceTooltip,
  isPeopleOnlyAudience,
  isRestrictedRoom,
} from '@client/orgs/audience/call-room-audience';
import { CallRoom } from '@common/protocol/call-room-records';

import { activeCallParticipantIds } from '../state/active-participants';

const MOST_FACES = 3;
const MINUTE_MS = 60_000;

/** The call in a room, as the room's card shows it. */
export interface CallRoomLiveInfo {
  readonly summary: string;
  readonly avatarUserIds: readonly string[];
  readonly extraParticipantCount: number;
  readonly participantsLabel: string;
}

/** A room as the panel shows it. */
export interface CallRoomListRow {
  readonly room: CallRoom;
  readonly name: string;
  readonly isUntitled: boolean;
  readonly isVideo: boolean;
  readonly isRestricted: boolean;
  readonly audienceSummary: string;
  readonly audienceTooltip: string | undefined;
  readonly isMine: boolean;
  readonly live: CallRoomLiveInfo | undefined;
  readonly searchText: string;
}

interface Viewer {
  readonly userId: string | undefined;
  readonly now: number;
  readonly showsVisitors: boolean;
  readonly names: ReadonlyMap<string, string>;
  /** Whether the person has a face to show. False only for people who turned out to have none. */
  readonly hasFace: (userId: string) => boolean;
}

export function toRow(room: CallRoom, viewer: Viewer): CallRoomListRow {
  const name = room.name?.trim() ?? '';
  const isMine = room.createdByUserId === viewer.userId;
  const isRestricted = isRestrictedRoom(room);
  const entries = withCreatorEntry(room, isMine ? 'You' : viewer.names.get(room.createdByUserId));
  const hiddenCount = room.hiddenAudienceEntryCount;
  const people = isRestricted ? audienceSummary(entries, hiddenCount) : 'Everyone';
  const tooltip = isRestricted ? audienceTooltip(entries, hiddenCount) : undefined;
  const visitors = viewer.showsVisitors && room.allowVisitors ? ' and visitors' : '';
  const summary = people + visitors;
  return {
    room,
    name: name || 'Untitled room',
    isUntitled: !name,
    isVideo: room.callType === 'VideoCall',
    isRestricted,
    audienceSummary: summary,
    audienceTooltip: isRestricted && visitors ? (tooltip ?? people) + visitors : tooltip,
    isMine,
    live: liveInfoOf(room, viewer),
    searchText: `${name} ${summary}`.toLowerCase(),
  };
}

/** Adds the creator to the people for whom a room is, since they may always join. */
function withCreatorEntry(room: CallRoom, name: string | undefined): readonly AudienceEntry[] {
  const { createdByUserId: id, audience, audienceEntries = [] } = room;
  const entries = audienceEntries.map(toAudienceEntry);
  const isNamed = audience?.userIds?.includes(id) || entries.some((entry) => entry.id === id);
  return name && !isNamed && isPeopleOnlyAudience(room)
    ? [...entries, toAudienceEntry({ kind: 'User', id, name })]
    : entries;
}

function liveInfoOf({ activeCall }: CallRoom, { now, hasFace }: Viewer): CallRoomLiveInfo | undefined {
  if (!activeCall) {
    return undefined;
  }
  const ids = activeCallParticipantIds(activeCall);
  const faces = ids.filter(hasFace).slice(0, MOST_FACES);
  const count = Math.max(ids.length, activeCall.currentParticipantCount);
  const started = startedAgoText(activeCall.startedDateTime, now);
  return {
    summary: faces.length ? `Started ${started}` : `${count} in call · started ${started}`,
    avatarUserIds: faces,
    extraParticipantCount: count - faces.length,
    participantsLabel: `${StringUtils.count(count, 'person', 'people')} in call`,
  };
}

export function startedAgoText(start: string, now: number): string {
  const minutes = Math.floor((now - Date.parse(start)) / MINUTE_MS);
  if (!(minutes >= 1)) {
    return 'just now';
  }
  return minutes < 60 ? `${minutes} min ago` : `${Math.floor(minutes / 60)} hr ago`;
}

/** The rows that hold every word of a search, in any order. */
export function withWords(rows: readonly CallRoomListRow[], search: string): readonly CallRoomListRow[] {
  const words = search.toLowerCase().split(/\s+/).filter(Boolean);
  return rows.filter(({ searchText }) => words.every((word) => searchText.includes(word)));
}
