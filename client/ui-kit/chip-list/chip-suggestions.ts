import type { MentionMatch } from '../mentions/mention-match';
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
    return { match, searchedText: asTyped(texts.filter(Boolean).join(' ')) };
  });
}

/**
 * What to offer for a search: entries that hold every word of it and aren't chosen yet. Those whose name has words
 * that begin so come first, because Enter takes the first one, and a few letters are in everybody's address.
 */
export function findSuggestions(
  candidates: readonly Candidate[],
  chosen: readonly MentionMatch[],
  search: string,
): MentionMatch[] {
  const taken = new Set(chosen.map((match) => match.id));
  const words = asTyped(search).split(/\s+/).filter(Boolean);
  const named: MentionMatch[] = [];
  const others: MentionMatch[] = [];
  for (const { match, searchedText } of candidates) {
    if (!taken.has(match.id) && words.every((word) => searchedText.includes(word))) {
      (isNamed(match, words) ? named : others).push(match);
    }
  }
  return [...named, ...others];
}

function isNamed({ value }: MentionMatch, words: readonly string[]): boolean {
  const names = asTyped(value ?? '').split(/[^\p{L}\p{N}]+/u);
  return words.every((word) => names.some((name) => name.startsWith(word)));
}

/** Few people type capitals and accents when they look for Léa. */
function asTyped(text: string): string {
  return text
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '');
}
