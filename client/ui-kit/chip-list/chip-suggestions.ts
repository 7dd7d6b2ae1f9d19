import type { MentionMatch } from '../mentions/mention-match';
import { foldedText, namedFirst, searchWords } from '../mentions/search-words';
import { propertyText, sortOptions } from '../select/select-options';

/** An entry that may be offered, with the text in which it is searched. */
export interface Candidate {
  readonly match: MentionMatch;
  readonly searchedText: string;
}

/** Prepares the entries once, so that typing only compares texts. */
export function toCandidates<Item>(
  items: readonly Item[],
  toMentionMatch: (item: Item) => MentionMatch,
  searchProperties: readonly string[],
  sortBy?: string,
): Candidate[] {
  const sorted = sortBy ? sortOptions(items, sortBy) : items;
  return sorted.map((item) => {
    const match = toMentionMatch(item);
    const texts = searchProperties.length
      ? searchProperties.map((name) => propertyText(item, name))
      : [match.value, match.listItemDisplay, match.listItemDescription, match.secondaryValue];
    return { match, searchedText: foldedText(texts) };
  });
}

/** What to offer for a search: entries that hold every word of it and aren't chosen yet. */
export function findSuggestions(
  candidates: readonly Candidate[],
  chosen: readonly MentionMatch[],
  search: string,
): MentionMatch[] {
  const taken = new Set(chosen.map((match) => match.id));
  const words = searchWords(search);
  const found = candidates
    .filter(
      ({ match, searchedText }) => !taken.has(match.id) && words.every((word) => searchedText.includes(word)),
    )
    .map(({ match }) => match);
  return namedFirst(found, words, ({ value }) => [value]);
}
