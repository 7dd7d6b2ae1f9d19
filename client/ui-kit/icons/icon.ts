declare const drawing: unique symbol;

/**
 * The markup of one icon of the set. Only the set's own constants have this type, which is what lets
 * `vyn-icon` put them into the page unsanitized: text from anywhere else doesn't fit.
 */
export type Icon = string & { readonly [drawing]: true };
