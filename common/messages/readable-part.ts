/**
 * The longest text that is read for formats. It is longer than anybody writes by hand; without a limit, a
 * huge message would cost time for everybody who sees it.
 */
const LONGEST = 50_000;

/** The part of a text that is searched for formats, mentions and words. It ends with a line. */
export function readablePart(text: string): string {
  if (text.length <= LONGEST) {
    return text;
  }
  const lineEnd = text.lastIndexOf('\n', LONGEST);
  return text.slice(0, lineEnd > 0 ? lineEnd : LONGEST);
}
