/*
 * Private characters that stand in a text for what must survive a step unread. The reader takes
 * them out of every message first, so that nobody can write them.
 */
export const MARKS = /[\uE000-\uE003]/g;

/** Code, set aside until the parser runs. */
export const shieldedCode = (index: number) => `\uE002${index}\uE003`;
export const SHIELDED_CODE = /\uE002(\d+)\uE003/g;

/** A finished piece of HTML; "s" asks for what was written instead. */
export const heldPiece = (index: number) => `\uE000${index}\uE001`;
export const HELD_PIECE = /\uE000(\d+)(s?)\uE001/g;
export const asWritten = (text: string) => text.replace(HELD_PIECE, '\uE000$1s\uE001');
