import { fold } from '../../core/database';

/**
 * The most pieces of a text that are searched for. They narrow a search down; a whole pasted page of them would only
 * make it slow.
 */
const MOST_PIECES = 12;

const WORDS = /[\p{L}\p{M}\p{N}]+/gu;
const GOES_ON = /[\p{L}\p{M}\p{N}]$/u;

/** Letters of scripts that put no blanks between their words. */
const UNSPACED =
  '[\\p{scx=Han}\\p{scx=Hira}\\p{scx=Kana}\\p{sc=Thai}\\p{sc=Laoo}\\p{sc=Khmer}\\p{sc=Myanmar}]';
const GAPS = new RegExp(`(?<=${UNSPACED})|(?=${UNSPACED})`, 'gu');
const GAP = '\u200B';

/** Makes each such letter a word of its own for the index, without changing how the text looks. */
export const withGaps = (text: string): string => text.replace(GAPS, GAP);
export const withoutGaps = (text: string): string => text.replaceAll(GAP, '');

/**
 * The full-text query for what somebody typed: every piece between blanks has to occur as it stands, or go on if it
 * ends with a letter or digit. Pieces that another one begins with add nothing. Without any word there is no query.
 */
export function matchOf(text: string): string | undefined {
  const pieces = [...new Set(fold(text).match(/\S+/g))]
    .map((piece) => ({ words: withGaps(piece).match(WORDS)?.join(' '), goesOn: GOES_ON.test(piece) }))
    .filter(({ words }) => words)
    .slice(0, MOST_PIECES);
  const queries = pieces
    .filter(
      ({ words = '', goesOn }) =>
        !goesOn ||
        !pieces.some((other) => other.words?.startsWith(words) && (other.words !== words || !other.goesOn)),
    )
    .map(({ words, goesOn }) => `"${words}"${goesOn ? '*' : ''}`);
  return [...new Set(queries)].join(' ') || undefined;
}
