import { Placeholders } from './placeholders';

interface Emphasis {
  readonly marker: string;
  readonly start: string;
  readonly end: string;
  /** The first group is the text between the markers. */
  readonly pattern: RegExp;
}

/**
 * Matches up to the end marker. Without one it takes the rest of the line, so that the end isn't searched for
 * again from every later marker.
 */
const upTo = (end: string) => `(?:(.*?\\S)${end}|.*)`;

/** Underscores are markers only at the edges of words, because names of files and variables contain many. */
const LETTER = String.raw`[\p{L}\p{N}_]`;
const underscores = (marker: string) =>
  new RegExp(`(?<!${LETTER})${marker}(?=[^\\s_])${upTo(`${marker}(?!${LETTER})`)}`, 'gu');

/**
 * The pattern for a marker around a text. A star between blanks is an ordinary character, as in "2 * 3 * 4",
 * and no format ends after a blank.
 */
function around(marker: string): RegExp {
  const character = `\\${marker.charAt(0)}`;
  const delimiter = `${character}{${marker.length}}`;
  const sign = `(?<=(?:^|\\s)${character}{0,3})${character}+(?:\\s|$)`;
  return new RegExp(`(?!${sign})${delimiter}${upTo(delimiter)}`, 'g');
}

/** Each matches the shortest text within a line. Longer runs of stars come first. */
const EMPHASES: readonly Emphasis[] = [
  { marker: '++', start: '<u>', end: '</u>', pattern: around('++') },
  { marker: '***', start: '<em><strong>', end: '</strong></em>', pattern: around('***') },
  { marker: '**', start: '<strong>', end: '</strong>', pattern: around('**') },
  { marker: '*', start: '<em>', end: '</em>', pattern: around('*') },
  { marker: '~~', start: '<del>', end: '</del>', pattern: around('~~') },
  { marker: '__', start: '<strong>', end: '</strong>', pattern: underscores('__') },
  { marker: '_', start: '<em>', end: '</em>', pattern: underscores('_') },
];

function replaceEmphasis(text: string, replacement: (inner: string, emphasis: Emphasis) => string): string {
  return EMPHASES.reduce(
    (rest, emphasis) =>
      rest.replace(emphasis.pattern, (source: string, inner?: string) =>
        inner === undefined ? source : replacement(inner, emphasis),
      ),
    text,
  );
}

export function emphasisAsHtml(text: string, placeholders: Placeholders): string {
  return replaceEmphasis(
    text,
    (inner, { marker, start, end }) =>
      placeholders.hold(start, marker) + inner + placeholders.hold(end, marker),
  );
}

export function withoutEmphasis(text: string): string {
  return replaceEmphasis(text, (inner) => inner);
}
