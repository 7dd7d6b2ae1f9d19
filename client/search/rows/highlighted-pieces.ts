interface Piece {
  readonly text: string;
  readonly isTerm: boolean;
}

/** Cuts a text at the terms that occur in it, whatever their case. Where several fit, the first term counts. */
export function highlightedPieces(text: string, terms: readonly string[]): readonly Piece[] {
  const escaped = terms.filter(Boolean).map((term) => term.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'));
  if (!escaped.length) {
    return [{ text, isTerm: false }];
  }
  // Every second piece is a match.
  return text
    .split(new RegExp(`(${escaped.join('|')})`, 'gi'))
    .map((piece, index) => ({ text: piece, isTerm: index % 2 === 1 }))
    .filter((piece) => piece.text);
}
