/*
 * Private characters that protect parts of a text from later steps. The reader first removes them from every
 * message, so that people can't write them.
 */
export const MARKS = /[\uE000-\uE003]/g;

/** Stands for code until the parser runs. */
export const shieldedCode = (index: number) => `\uE002${index}\uE003`;
export const SHIELDED_CODE = /\uE002(\d+)\uE003/g;

/** Stands for a finished piece of HTML; with an "s" it is replaced by its source. */
export const heldPiece = (index: number) => `\uE000${index}\uE001`;
export const HELD_PIECE = /\uE000(\d+)(s?)\uE001/g;
export const asWritten = (text: string) => text.replace(HELD_PIECE, '\uE000$1s\uE001');
