/** Longer than anybody writes. Reading takes time for each character, for everybody who sees the message. */
const LONGEST = 50_000;

/** As much of a text as is looked through for formats, mentions and words, up to the end of a line. */
export function readablePart(text: string): string {
  if (text.length <= LONGEST) {
    return text;
  }
  const lineEnd = text.lastIndexOf('\n', LONGEST);
  return text.slice(0, lineEnd > 0 ? lineEnd : LONGEST);
}
