const TURNS = /[\u202a-\u202e\u2066-\u2069]/g;

/**
 * A name without the marks that turn text around: with them, a program can look like a document. Halves of characters
 * are replaced, since no header can carry them.
 */
export const readableName = (name: string): string => name.replaceAll(TURNS, '').toWellFormed();
