import { CallRoom, CallRoomAudience } from '@common/protocol/call-room-records';

import { AudienceEntry, audienceIdsByKind, resolveAudienceEntries, toAudienceEntry } from './audience-entry';

/** The part of a call room that tells who may join. */
export type RoomWithAudience = Pick<CallRoom, 'audience' | 'audienceEntries' | 'hiddenAudienceEntryCount'>;

/** Without a selection everybody may join. */
export function audienceFromSelection(entries: readonly AudienceEntry[]): Required<CallRoomAudience> {
  return { audienceType: entries.length ? 'Restricted' : 'Org', ...audienceIdsByKind(entries) };
}

/** The selection for a form, with entries in place of members that the person may not see. */
export function editableAudienceEntries({ audience, audienceEntries }: RoomWithAudience): AudienceEntry[] {
  return audience?.audienceType === 'Restricted'
    ? resolveAudienceEntries(idsOf(audience), audienceEntries ?? [])
    : [];
}

export function readOnlyAudienceEntries({ audienceEntries = [] }: RoomWithAudience): AudienceEntry[] {
  return audienceEntries.map(toAudienceEntry);
}

export function isRestrictedRoom(room: RoomWithAudience): boolean {
  const { audience, audienceEntries = [], hiddenAudienceEntryCount = 0 } = room;
  return audience
    ? audience.audienceType === 'Restricted'
    : audienceEntries.length > 0 || hiddenAudienceEntryCount > 0;
}

/** Whether only certain people may join, who are all named one by one. */
export function isPeopleOnlyAudience(room: RoomWithAudience): boolean {
  const { audience, audienceEntries = [], hiddenAudienceEntryCount = 0 } = room;
  if (audience) {
    const { User: people, ...others } = idsOf(audience);
    return (
      audience.audienceType === 'Restricted' &&
      people.length > 0 &&
      Object.values(others).every((ids) => ids.length === 0)
    );
  }
  return (
    hiddenAudienceEntryCount <= 0 &&
    audienceEntries.length > 0 &&
    audienceEntries.every(({ kind }) => kind === 'User')
  );
}

export const audienceEntryLabel = ({ kind, name }: Pick<AudienceEntry, 'kind' | 'name'>): string =>
  kind === 'Channel' ? `#${name}` : name;

export function audienceSummary(entries: readonly AudienceEntry[], hiddenCount = 0): string {
  const labels = entries.map(audienceEntryLabel).join(', ');
  return labels ? labels + (hiddenCount > 0 ? ` + ${hiddenCount} more` : '') : 'Restricted';
}

/** Everything that the summary leaves out; nothing if that is nothing. */
export function audienceTooltip(entries: readonly AudienceEntry[], hiddenCount = 0): string | undefined {
  if (!entries.length || (entries.length === 1 && hiddenCount <= 0)) {
    return undefined;
  }
  const hidden = hiddenCount > 0 ? [`${hiddenCount} you don’t have access to`] : [];
  return [...entries.map(audienceEntryLabel), ...hidden].join(', ');
}

/** The order of the members doesn't matter. */
export function sameAudience(a: CallRoomAudience, b: CallRoomAudience): boolean {
  const textOf = (audience: CallRoomAudience) =>
    JSON.stringify([audience.audienceType, Object.values(idsOf(audience)).map((ids) => ids.toSorted())]);
  return textOf(a) === textOf(b);
}

const idsOf = ({ spaceIds = [], channelIds = [], userGroupIds = [], userIds = [] }: CallRoomAudience) => ({
  Space: spaceIds,
  Channel: channelIds,
  UserGroup: userGroupIds,
  User: userIds,
});
