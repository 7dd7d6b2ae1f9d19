/**
 * Spreadsheets run texts that begin like this as formulas, and people choose their own names. With apostrophes before
 * it such a text counts too, or it would lose one of them on its way through a file.
 */
const FORMULA = /^'*[=+\-@\t\r]/;

/** Puts an apostrophe before what a spreadsheet would run. */
export const withGuard = (text: string) => (FORMULA.test(text) ? `'${text}` : text);

/** The text as it was before `withGuard`. */
export const withoutGuard = (text: string) =>
  text.startsWith("'") && FORMULA.test(text) ? text.slice(1) : text;
