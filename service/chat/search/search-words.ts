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

/** Letters and digits as wide as Chinese characters, which some keyboards write. */
const toNarrow = (text: string): string =>
  text.replace(/[\uFF10-\uFF5A]/g, (letter) => String.fromCharCode(letter.charCodeAt(0) - 0xfee0));
const toWide = (text: string): string =>
  text.replace(/[0-9a-z]/g, (letter) => String.fromCharCode(letter.charCodeAt(0) + 0xfee0));

/**
 * The full-text query for what somebody typed: every piece between blanks has to occur as it stands, or go on if it
 * ends with a letter or digit. Pieces that another one begins with add nothing. Without any word there is no query.
 */
export function matchOf(text: string): string | undefined {
  const pieces = [...new Set(toNarrow(fold(text)).match(/\S+/g))]
    .map((piece) => ({ words: withGaps(piece).match(WORDS)?.join(' '), goesOn: GOES_ON.test(piece) }))
    .filter(({ words }) => words)
    .slice(0, MOST_PIECES);
  const queries = pieces
    .filter(
      ({ words = '', goesOn }) =>
        !goesOn ||
        !pieces.some((other) => other.words?.startsWith(words) && (other.words !== words || !other.goesOn)),
    )
    .map(({ words = '', goesOn }) => {
      const widths = [...new Set([words, toWide(words)])];
      return `(${widths.map((one) => `"${one}"${goesOn ? '*' : ''}`).join(' OR ')})`;
    });
  return [...new Set(queries)].join(' AND ') || undefined;
}
