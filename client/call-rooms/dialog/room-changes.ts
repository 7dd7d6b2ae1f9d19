import { AudienceEntry, audienceEntryKey } from '@client/orgs/audience/audience-entry';
import {
  audienceEntryLabel,
  audienceFromSelection,
  editableAudienceEntries,
  isRestrictedRoom,
  sameAudience,
} from '@client/orgs/audience/call-room-audience';
import { CallRoom, CallRoomPatch, NewCallRoom } from '@common/protocol/call-room-records';

/** The content of the form. Nobody is picked while everybody may join. */
export interface RoomForm {
  readonly name: string;
  readonly callType: CallRoom['callType'];
  readonly audience: readonly AudienceEntry[];
  /** Undefined while visitors are switched off. */
  readonly allowVisitors: boolean | undefined;
}

export function newRoomOf({ name, callType, audience, allowVisitors }: RoomForm): NewCallRoom {
  return {
    ...(name.trim() && { name: name.trim() }),
    callType,
    audience: audienceFromSelection(audience),
    ...(allowVisitors !== undefined && { allowVisitors }),
  };
}

/** The fields that have changed. Only these are sent, so that two people can edit the same room. */
export function changesOf(room: CallRoom, form: RoomForm): CallRoomPatch {
  const name = form.name.trim();
  const audience = audienceFromSelection(form.audience);
  const { allowVisitors } = form;
  return {
    ...(name !== (room.name ?? '') && { name: name || null }),
    ...(form.callType !== room.callType && { callType: form.callType }),
    ...(!sameAudience(audience, room.audience ?? { audienceType: 'Org' }) && { audience }),
    ...(allowVisitors !== undefined && allowVisitors !== !!room.allowVisitors && { allowVisitors }),
  };
}

/** What people should know before they shut others out. */
export function narrowingWarning(
  room: CallRoom,
  picked: readonly AudienceEntry[],
): { readonly removed?: string; readonly message: string } | undefined {
  if (!isRestrictedRoom(room)) {
    return {
      message:
        'Only the people you pick will be able to join. Anyone already in a live call stays connected.',
    };
  }
  const kept = new Set(picked.map(audienceEntryKey));
  const removed = editableAudienceEntries(room).filter((entry) => !kept.has(audienceEntryKey(entry)));
  return removed.length
    ? {
        removed: removed.map(labelOf).join(', '),
        message:
          "People who aren't covered by anything else here won't be able to join anymore. Anyone already in a live call stays connected.",
      }
    : undefined;
}

const labelOf = (entry: AudienceEntry) =>
  entry.isHidden
    ? `a ${entry.description.charAt(0).toLowerCase()}${entry.description.slice(1)}`
    : audienceEntryLabel(entry);

/** "#design, Ana or Ops" */
export function alternatives(entries: readonly AudienceEntry[]): string {
  const labels = entries.map(audienceEntryLabel);
  const last = labels.pop() ?? '';
  return labels.length ? `${labels.join(', ')} or ${last}` : last;
}
