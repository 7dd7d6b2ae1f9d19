type Texts = readonly (string | null | undefined)[];

/** Every word of a search, in any order. */
export function searchWords(query: string): string[] {
  return foldedText([query]).split(/\s+/).filter(Boolean);
}

export function holdsWords(words: readonly string[], ...texts: Texts): boolean {
  const searched = foldedText(texts);
  return words.every((word) => searched.includes(word));
}

/**
 * Puts those first whose names have words that begin with what is typed. Enter takes the first entry, and a few
 * letters are in everybody's address.
 */
export function namedFirst<Item>(
  items: readonly Item[],
  words: readonly string[],
  namesOf: (item: Item) => Texts,
): Item[] {
  const beginnings = words.map(beginningWith);
  const named = new Set(
    items.filter((item) => {
      const names = foldedText(namesOf(item));
      return beginnings.every((beginning) => beginning.test(names));
    }),
  );
  return [...named, ...items.filter((item) => !named.has(item))];
}

/** Finds words that begin with the text. The vowels of some scripts are marks, which don't end a word. */
function beginningWith(text: string): RegExp {
  return new RegExp(`(^|[^\\p{L}\\p{M}\\p{N}])${text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')}`, 'u');
}

/** One text to search in. Few people type capitals and accents when they look for Léa, or letters as wide as ＡＢＣ. */
export function foldedText(texts: Texts): string {
  return texts
    .filter(Boolean)
    .join(' ')
    .toLowerCase()
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '');
}
