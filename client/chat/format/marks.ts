/*
 * Private characters that stand in a text for what must survive a step unread. The reader takes
 * them out of every message first, so that nobody can write them.
 */
export const MARKS = /[\uE000-\uE004]/g;

/** A line break that was asked for, in the places where one newline wouldn't make one. */
export const BREAK = '\uE004';

/** Code, set aside until the parser runs: "f" and a number for a block, "s" for a span. */
export const shieldedCode = (kind: 'span' | 'fence', index: number) =>
  `\uE002${kind === 'fence' ? 'f' : 's'}${index}\uE003`;
export const SHIELDED_CODE = /\uE002[fs](\d+)\uE003/g;
export const SHIELDED_FENCE = /(\uE002f\d+\uE003)/;

/** A finished piece of HTML; "s" asks for what was written instead. */
export const heldPiece = (index: number) => `\uE000${index}\uE001`;
export const HELD_PIECE = /\uE000(\d+)(s?)\uE001/g;
export const asWritten = (text: string) => text.replace(HELD_PIECE, '\uE000$1s\uE001');
