/** Stand around matched terms until the text's own asterisks are out of the way. No message holds them. */
export const TERM_START = '\uFDD0';
export const TERM_END = '\uFDD1';

/** Keeps two characters apart without being seen. */
const JOINER = '\u2060';

/** Vowels and other marks that belong to a term's last letter, which the index leaves out. */
const MARKS_BEHIND = /\uFDD1(\p{M}+)/gu;

/**
 * Puts two asterisks before and after each matched term. Asterisks of the text itself never stand beside
 * another one then, so that clients don't take them for marks.
 */
export const withMarks = (text: string): string =>
  text
    .replace(MARKS_BEHIND, `$1${TERM_END}`)
    .replace(/\*(?=[*\uFDD0\uFDD1])|[\uFDD0\uFDD1](?=\*)/g, `$&${JOINER}`)
    .replace(/[\uFDD0\uFDD1]/g, '**');

const SIGNS = /(?<=[\p{L}\p{M}\p{N}])[^\p{L}\p{M}\p{N}\s]+(?=\s|$)/gu;

/** Takes the signs into a term with which it was looked for, as in "C++". */
export const withSigns = (text: string, search: string): string =>
  (search.match(SIGNS) ?? []).reduce(
    (marked, signs) => marked.replaceAll(TERM_END + signs, signs + TERM_END),
    text,
  );
