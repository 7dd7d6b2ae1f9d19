import { MentionMatch } from '@client/ui-kit/mentions/mention-match';
import { AudienceEntryKind, NamedAudienceMember } from '@common/protocol/audience-records';

/** One member of an audience as screens show it. */
export interface AudienceEntry extends Pick<
  MentionMatch,
  | 'svgIcon'
  | 'svgIconClass'
  | 'avatarUrl'
  | 'avatarColor'
  | 'avatarShape'
  | 'isGuestUser'
  | 'isConnectedUser'
  | 'statusSvg'
> {
  readonly kind: AudienceEntryKind;
  readonly id: string;
  readonly name: string;
  readonly description: string;
  /** More text by which the entry is found. */
  readonly searchedText?: string;
  /** Whether the entry stands for a member that the reader may not see. */
  readonly isHidden?: boolean;
}

type EntryKey = Pick<AudienceEntry, 'kind' | 'id'>;

export const AUDIENCE_KINDS: readonly AudienceEntryKind[] = Object.values(AudienceEntryKind);

export const audienceKindLabels: Readonly<Record<AudienceEntryKind, string>> = {
  Space: 'Space',
  Channel: 'Channel',
  UserGroup: 'User group',
  User: 'Person',
};

/** Entries with the same key are the same member. */
export const audienceEntryKey = ({ kind, id }: EntryKey): string => `${kind}:${id}`;

export function toAudienceEntry({ kind, id, name, spaceName }: NamedAudienceMember): AudienceEntry {
  const label = audienceKindLabels[kind];
  const isPlaced = kind === AudienceEntryKind.Channel && spaceName;
  return { kind, id, name, description: isPlaced ? `${label} · ${spaceName}` : label };
}

export function hiddenAudienceEntry(kind: AudienceEntryKind, id: string): AudienceEntry {
  const description = `${audienceKindLabels[kind]} you don't have access to`;
  return { kind, id, name: 'No access', description, isHidden: true };
}

export function audienceIdsByKind(entries: readonly EntryKey[]) {
  const idsOf = (kind: AudienceEntryKind) =>
    entries.filter((entry) => entry.kind === kind).map(({ id }) => id);
  return {
    spaceIds: idsOf('Space'),
    channelIds: idsOf('Channel'),
    userGroupIds: idsOf('UserGroup'),
    userIds: idsOf('User'),
  };
}

/**
 * An entry for every stored id, even for members whom the reader may not see: without one, the next save
 * would remove them.
 */
export function resolveAudienceEntries(
  ids: Partial<Readonly<Record<AudienceEntryKind, readonly string[]>>>,
  known: readonly NamedAudienceMember[],
): AudienceEntry[] {
  const byKey = new Map(known.map((member) => [audienceEntryKey(member), member]));
  return AUDIENCE_KINDS.flatMap((kind) =>
    (ids[kind] ?? []).map((id) => {
      const member = byKey.get(audienceEntryKey({ kind, id }));
      return member ? toAudienceEntry(member) : hiddenAudienceEntry(kind, id);
    }),
  );
}

/** The selection with the newest data of each entry. If an entry is known twice, the last one counts. */
export function withKnownEntries(
  selection: readonly AudienceEntry[],
  known: readonly AudienceEntry[],
): AudienceEntry[] {
  const byKey = new Map(known.map((entry) => [audienceEntryKey(entry), entry]));
  return selection.map((entry) => byKey.get(audienceEntryKey(entry)) ?? entry);
}
