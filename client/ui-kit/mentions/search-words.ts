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
  const isNamed = (item: Item) => {
    const names = foldedText(namesOf(item)).split(/[^\p{L}\p{N}]+/u);
    return words.every((word) => names.some((name) => name.startsWith(word)));
  };
  const named = new Set(items.filter(isNamed));
  return [...named, ...items.filter((item) => !named.has(item))];
}

/** One text to search in. Few people type capitals and accents when they look for Léa. */
export function foldedText(texts: Texts): string {
  return texts
    .filter(Boolean)
    .join(' ')
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '');
}
