import { EmojiEntry, emojiNamed } from './emoji-index';
import { CustomEmoji, EmojiRecord, customEmojiRecord, toEmojiRecord, uniqueEmojis } from './emoji-record';
import catalog from './generated/emoji-catalog.json';

// Finds emoji. Its data is as large as that for drawing them, so load this module only on demand.

/** An emoji with the texts that it is found by. */
interface Findable {
  readonly emoji: EmojiRecord;
  readonly shortNames: readonly string[];
  readonly words: readonly string[];
  readonly keywords: readonly string[];
}

type CatalogRow = [id: string, keywords: string];

const wordsOf = (text: string) => text.toLowerCase().split(/[^\p{L}\p{N}+]+/u);

/** Both data sets contain the same emoji, so there always is an entry. */
const entryOf = (id: string) => emojiNamed(id) as EmojiEntry;

function findable([id, keywords]: CatalogRow): Findable {
  const entry = entryOf(id);
  const { shortNames, name } = entry;
  return {
    emoji: toEmojiRecord(entry),
    shortNames,
    words: wordsOf([name, ...shortNames].join(' ')),
    keywords: keywords.split(' '),
  };
}

const categories = catalog.categories as [string, CatalogRow[]][];

/** The groups of the data set, in its order. */
export const emojiCategories = categories.map(([id, rows]) => ({
  id,
  emojis: rows.map(([emojiId]) => toEmojiRecord(entryOf(emojiId))),
}));

let standardEmojis: readonly Findable[] | undefined;

/**
 * The emoji that match every word of the query, best first. With a colon in front only short names and
 * emoticons count: ":fire", ":)".
 */
export function findEmojis(query: string, customEmojis: readonly CustomEmoji[] = []): EmojiRecord[] {
  const wanted = query.trim().toLowerCase();
  const ofEmoticon = findByEmoticon(query.trim());
  const terms = wanted.split(/[\s,]+/).filter(Boolean);
  if (!terms.length || wanted === ':') {
    return [];
  }
  const rank = wanted.startsWith(':')
    ? (one: Findable) => rankByShortName(one, wanted.slice(1).replace(/:$/, ''))
    : (one: Findable) => rankByShortName(one, wanted) ?? rankByTerms(one, terms);
  // Prepared by the first search, since showing emoji doesn't need their words.
  standardEmojis ??= categories.flatMap(([, rows]) => rows.map(findable));
  const ranked = [...customEmojis.map(findableCustom), ...standardEmojis]
    .map((one) => ({ emoji: one.emoji, rank: rank(one) }))
    .filter((one): one is { emoji: EmojiRecord; rank: number } => one.rank !== undefined)
    .sort((a, b) => a.rank - b.rank)
    .map(({ emoji }) => emoji);
  return uniqueEmojis([...ofEmoticon, ...ranked]);
}

function findableCustom(custom: CustomEmoji): Findable {
  return {
    emoji: customEmojiRecord(custom),
    shortNames: [custom.name],
    words: wordsOf(custom.name),
    keywords: (custom.keywords ?? []).map((keyword) => keyword.toLowerCase()),
  };
}

/** 0 for the exact name, and closer to 1 the more letters are still missing. */
function rankByShortName({ shortNames }: Findable, start: string): number | undefined {
  const missing = shortNames
    .filter((name) => name.startsWith(start))
    .map((name) => 1 - start.length / name.length);
  return missing.length ? Math.min(...missing) : undefined;
}

/** Words of the name count more than keywords, whole keywords more than their beginnings. */
function rankByTerms({ words, keywords }: Findable, terms: readonly string[]): number | undefined {
  let sum = 1;
  for (const term of terms) {
    if (words.some((word) => word.startsWith(term))) {
      continue;
    }
    if (keywords.includes(term)) {
      sum += 1;
    } else if (keywords.some((keyword) => keyword.startsWith(term))) {
      sum += 2;
    } else {
      return undefined;
    }
  }
  return sum;
}

const emoticons = catalog.emoticons as Readonly<Record<string, readonly string[] | undefined>>;

/** Emoticons are known with one kind of eyes and no nose: "8^D" is looked up as ":D". */
function findByEmoticon(text: string): EmojiRecord[] {
  const plain = text.replace(/^([:;=8])[-^]?(?=.$)/, (_, eyes: string) => (eyes === ';' ? eyes : ':'));
  return (emoticons[text] ?? emoticons[plain] ?? []).map((id) => toEmojiRecord(entryOf(id)));
}
