type Comparison<T> = (a: T, b: T) => number;

function byValue(a: unknown, b: unknown): number {
  const [left, right] = [a as number, b as number];
  return left < right ? -1 : Number(left > right);
}

/** Equal items keep their order, whatever the direction. */
function sorted<T>(items: readonly T[], compare: Comparison<T>, descending: boolean): T[] {
  return items.toSorted((a, b) => (descending ? compare(b, a) : compare(a, b)));
}

export function sortBy<T>(items: readonly T[], key: keyof T, descending = true): T[] {
  return sorted(items, (a, b) => byValue(a[key], b[key]), descending);
}

/** Sorts by a text, ignoring case. Equal texts are sorted by the tie key, always ascending. */
export function sortByText<T>(items: readonly T[], key: keyof T, descending = true, tieKey?: keyof T): T[] {
  const text = (item: T, field: keyof T) => String(item[field] ?? '');
  const direction = descending ? -1 : 1;
  // The texts are read once for each item, not at each comparison: lists of people have thousands.
  return items
    .map((item) => ({ item, text: text(item, key).toUpperCase() }))
    .sort(
      (a, b) =>
        direction * byValue(a.text, b.text) ||
        (tieKey ? text(a.item, tieKey).localeCompare(text(b.item, tieKey)) : 0),
    )
    .map(({ item }) => item);
}

export function sortValues<T>(values: readonly T[], descending = true): T[] {
  return sorted(values, byValue, descending);
}
