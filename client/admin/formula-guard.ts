/**
 * Spreadsheets run texts that begin like this as formulas, and people choose their own names. Where semicolons or tabs
 * separate cells, a text within quotes falls apart as well, so each of its pieces counts. With apostrophes before it
 * such a text counts too, or it would lose one of them on its way through a file.
 */
const BEGINNING = '(?<=^|[;\\t\\r\\n])';
const FORMULA = `(?=['"]*[=+\\-@\\t\\r])`;

/** Puts an apostrophe before what a spreadsheet would run. */
export const withGuard = (text: string) => text.replace(new RegExp(BEGINNING + FORMULA, 'g'), "'");

/** The text as it was before `withGuard`. */
export const withoutGuard = (text: string) => text.replace(new RegExp(`${BEGINNING}'${FORMULA}`, 'g'), '');
