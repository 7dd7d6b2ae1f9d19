/** What a key means as a command. Keyboards of other scripts have the Latin letters in the same places. */
export function commandKey({ key, code }: { readonly key: string; readonly code: string }): string {
  // Thai and Hindi have vowel signs on keys of their own.
  const isOtherLetter = /^[\p{L}\p{M}]$/u.test(key) && !/\p{Script=Latin}/u.test(key);
  const letter = /^Key([A-Z])$/.exec(code)?.[1];
  return (isOtherLetter && letter?.toLowerCase()) || key;
}
