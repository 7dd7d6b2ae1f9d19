import { LibraryAccessEntry, LibraryAccessSummaryEntry } from '@common/protocol/library-records';

/** The texts for members that the reader may not see. */
const HIDDEN_NAMES: Readonly<Record<LibraryAccessEntry['type'], string>> = {
  Space: 'a private space',
  Channel: 'a private channel',
  UserGroup: 'a user group',
  User: 'someone',
};

const labelOf = ({ type, name }: LibraryAccessEntry): string =>
  name ? `${type === 'Channel' ? '#' : ''}${name}` : HIDDEN_NAMES[type];

const joined = (labels: readonly string[]): string =>
  labels.length < 2 ? (labels[0] ?? '') : `${labels.slice(0, -1).join(', ')} and ${labels.at(-1)}`;

/** Describes a rule, as in "Only #design, Marketing and org owners". */
export const describeAccessRule = ({ audienceType, entries }: LibraryAccessSummaryEntry): string =>
  audienceType === 'Specific'
    ? `Only ${joined([...entries.map(labelOf), 'org owners'])}`
    : 'Everyone except guests and connected users';

/** The nearest rule in words; nothing if no folder limits who sees the item. */
export function describeAccessSummary(
  summary: readonly LibraryAccessSummaryEntry[] | undefined,
): string | undefined {
  const [nearest, ...above] = summary ?? [];
  if (!nearest) {
    return undefined;
  }
  const keepsGuestsOut =
    nearest.audienceType === 'Specific' &&
    above.some(({ audienceType }) => audienceType === 'EveryoneExceptGuests');
  return describeAccessRule(nearest) + (keepsGuestsOut ? ' (no guests or connected users)' : '');
}
