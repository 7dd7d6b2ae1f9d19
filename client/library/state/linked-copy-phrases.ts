import { StringUtils } from '@client/core/utils/string-utils';
import { LibraryFileDetail, LibraryFolderLinkedCopies } from '@common/protocol/library-records';

/** The conversations in which linked copies are, as far as a person may read them. */
export interface LinkedCopySummary {
  /** The names of the conversations, channels with a "#" first. */
  readonly names: readonly string[];
  /** The number of conversations that the person can't see. */
  readonly otherCount: number;
}

/** The name of a conversation, with a "#" for channels, if the person knows it. */
export type ConversationNames = (chatId: string) => string | undefined;

const MOST_NAMES = 3;
const { compare } = new Intl.Collator(undefined, { sensitivity: 'base' });
const isChannel = (name: string) => Number(name.startsWith('#'));

export function summarizeLinkedCopies(
  chatIds: readonly string[],
  hiddenCount: number,
  nameOf: ConversationNames,
): LinkedCopySummary {
  const distinct = [...new Set(chatIds)];
  const names = distinct.flatMap((id) => nameOf(id) || []);
  return {
    names: names.toSorted((a, b) => isChannel(b) - isChannel(a) || compare(a, b)),
    otherCount: Math.max(0, hiddenCount) + distinct.length - names.length,
  };
}

export function fileLinkedCopySummary(
  { linkedCopies, linkedCopyCount }: Pick<LibraryFileDetail, 'linkedCopies' | 'linkedCopyCount'>,
  nameOf: ConversationNames,
): LinkedCopySummary | undefined {
  const hidden = (linkedCopyCount ?? 0) - (linkedCopies?.length ?? 0);
  const chatIds = linkedCopies?.map(({ chatId }) => chatId);
  return chatIds && summarizeLinkedCopies(chatIds, hidden, nameOf);
}

export const folderLinkedCopySummary = (
  { items, hiddenCount }: LibraryFolderLinkedCopies,
  nameOf: ConversationNames,
): LinkedCopySummary =>
  summarizeLinkedCopies(
    items.map(({ chatId }) => chatId),
    hiddenCount,
    nameOf,
  );

/** Names the conversations, as in "#design, Ann Lee and 2 other conversations"; null if there are none. */
export function linkedCopiesPhrase(summary: LinkedCopySummary | undefined, most = MOST_NAMES): string | null {
  const shown = summary?.names.slice(0, most) ?? [];
  const rest = (summary?.otherCount ?? 0) + (summary?.names.length ?? 0) - shown.length;
  const count = StringUtils.count(rest, shown.length ? 'other conversation' : 'conversation');
  const parts = rest > 0 ? [...shown, count] : shown;
  return parts.length > 1 ? `${parts.slice(0, -1).join(', ')} and ${parts.at(-1)}` : (parts[0] ?? null);
}

export const renameLinkedCopyNote = (phrase: string) => `Linked copies in ${phrase} will show the new name.`;

export const deleteLinkedCopyNote = (phrase: string) =>
  `Linked copies in ${phrase} will also be removed. Messages that shared them will show the file as deleted.`;

export function replaceLinkedCopyNote(count = 0): string {
  if (count < 1) {
    return 'Links to it keep working and show the new version.';
  }
  return `The new version replaces it. ${count === 1 ? '1 linked copy updates' : `${count} linked copies update`} too.`;
}
