/** Ascending, whatever the case; equal names keep their order. */
export function byLabel(a: { readonly label: string }, b: { readonly label: string }): number {
  const [first, second] = [a.label.toUpperCase(), b.label.toUpperCase()];
  return first < second ? -1 : first > second ? 1 : 0;
}

/** Puts exact matches first: "here" means everybody here, and not Theresa. */
export function exactFirst<Item extends { readonly label: string }>(
  items: readonly Item[],
  query: string,
): Item[] {
  const name = query.trim().toLowerCase();
  const isExact = ({ label }: Item) => Number(label.toLowerCase() === name);
  return items.toSorted((a, b) => isExact(b) - isExact(a));
}
