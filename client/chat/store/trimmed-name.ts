/** A record whose name has no blanks at its ends. */
export function withTrimmedName<Named extends { readonly name?: string }>(named: Named): Named {
  return named.name === undefined ? named : { ...named, name: named.name.trim() };
}
