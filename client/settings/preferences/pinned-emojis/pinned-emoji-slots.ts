import { parseEmojiName } from '@client/ui-kit/emoji/emoji-index';
import { DisplayedEmoji } from '@client/ui-kit/emoji/emoji-lookup';

export const MAX_PINNED_EMOJIS = 3;

export interface PinnedEmojiSlot {
  /** The emoji's code, as it is stored. */
  readonly colons: string;
  readonly label: string;
  readonly shown: DisplayedEmoji | undefined;
  /** Whether nobody knows the emoji, at least in this org. */
  readonly unresolved: boolean;
}

const baseIdOf = (colons: string) => parseEmojiName(colons).baseId;

export function pinnedEmojiSlots(
  pinned: readonly string[],
  resolve: (colons: string) => DisplayedEmoji | undefined,
  areCustomEmojisLoaded: boolean,
): readonly PinnedEmojiSlot[] {
  return pinned.slice(0, MAX_PINNED_EMOJIS).map((colons) => {
    const shown = resolve(colons);
    return {
      colons,
      label: shown?.custom?.colons ?? `:${baseIdOf(colons)}:`,
      shown,
      // The org's own emoji load later than the settings.
      unresolved: !shown && areCustomEmojisLoaded,
    };
  });
}

/** The list with the emoji, in no particular skin tone. The same list if it is there already or the list is full. */
export function withPinned(pinned: readonly string[], colons: string): readonly string[] {
  const baseId = baseIdOf(colons);
  const isKnown = pinned.some((other) => baseIdOf(other) === baseId);
  return isKnown || pinned.length >= MAX_PINNED_EMOJIS ? pinned : [...pinned, `:${baseId}:`];
}

export function unresolvedText(slots: readonly PinnedEmojiSlot[], hasMultipleOrgs: boolean): string {
  const labels = slots.filter(({ unresolved }) => unresolved).map(({ label }) => label);
  if (!labels.length) {
    return '';
  }
  const isOne = labels.length === 1;
  const subject = isOne ? labels[0] : `${labels.slice(0, -1).join(', ')} and ${labels.at(-1)}`;
  return hasMultipleOrgs
    ? `${subject} ${isOne ? 'has' : 'have'} either been deleted or ${isOne ? "doesn't" : "don't"} exist in this org`
    : `${subject} ${isOne ? 'has' : 'have'} been deleted`;
}
