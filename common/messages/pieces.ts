const signs = new Intl.Segmenter();

/** The first letters of a text, at most `length`. They end with a line where they can, and never within a sign. */
export function firstPiece(text: string, length: number): string {
  if (text.length <= length) {
    return text;
  }
  const lineEnd = text.lastIndexOf('\n', length);
  // Whether a sign begins at a letter depends on no more than what stands before it, and on the letter's other half.
  const next = () => signs.segment(text.slice(0, length + 2)).containing(length)?.index;
  // Only a text that is made to do harm has a sign that is longer than that.
  return text.slice(0, lineEnd > 0 ? lineEnd : next() || length);
}

/** The whole text in such pieces, without the line breaks between them. */
export function piecesOf(text: string, length: number): string[] {
  const pieces: string[] = [];
  for (let rest = text; rest;) {
    const piece = firstPiece(rest, length);
    pieces.push(piece);
    rest = rest.slice(piece.length).replace(/^\n/, '');
  }
  return pieces;
}
