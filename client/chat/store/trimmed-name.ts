/** Nobody means the blanks that they typed at the ends of a name. */
export function withTrimmedName<Named extends { readonly name?: string }>(named: Named): Named {
  return named.name === undefined ? named : { ...named, name: named.name.trim() };
}
