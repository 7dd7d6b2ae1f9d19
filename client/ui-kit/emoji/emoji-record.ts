import { EmojiEntry, emojiNamed, nativeFromUnified, skinToneSuffixOf } from './emoji-index';

/** An emoji as look-ups, search and picker hand it around. */
export interface EmojiRecord {
  /** The code in messages: ":name:", with the skin tone where one is chosen. */
  readonly colons: string;
  readonly id: string;
  /** A name for people. */
  readonly name: string;
  /** Both are empty for an emoji of the org. */
  readonly unified: string;
  readonly native: string;
  readonly skinVariations?: readonly { readonly unified: string }[];
  readonly imageUrl?: string;
  readonly custom?: true;
}

/** An emoji of the org. Without an image it is known but can't be drawn. */
export interface CustomEmoji {
  readonly id?: string;
  readonly name: string;
  readonly imageUrl?: string;
  readonly keywords?: readonly string[];
  /** The emoji's name by now, if this is a former one: that is only read, and free for a new emoji. */
  readonly currentName?: string;
}

export type CustomEmojiMap = ReadonlyMap<string, CustomEmoji>;

/** A tone counts from 1 (none) to 6. An emoji that doesn't have it stays plain. */
export function toEmojiRecord(entry: EmojiEntry, skinTone = 1): EmojiRecord {
  const [id] = entry.shortNames;
  const { unified } = entry.skins[skinTone - 2] ?? entry;
  return {
    colons: `:${id}:${skinToneSuffixOf(unified)}`,
    id,
    name: entry.name,
    unified,
    native: nativeFromUnified(unified),
    ...(entry.skins.length > 0 && { skinVariations: entry.skins.map((skin) => ({ unified: skin.unified })) }),
  };
}

/** The same emoji in another skin tone. */
export function inTone(emoji: EmojiRecord, skinTone: number): EmojiRecord {
  const entry = emoji.skinVariations && emojiNamed(emoji.id);
  return entry ? toEmojiRecord(entry, skinTone) : emoji;
}

export function customEmojiRecord({ name, imageUrl }: CustomEmoji): EmojiRecord {
  return { colons: `:${name}:`, id: name, name, unified: '', native: '', imageUrl, custom: true };
}

/** Removes repeated ids and keeps the first of each. */
export function uniqueEmojis(emojis: readonly EmojiRecord[]): EmojiRecord[] {
  const seen = new Set<string>();
  return emojis.filter(({ id }) => !seen.has(id) && seen.add(id));
}
