/** Questions about lists. */
export class ArrayUtils {
  /** Of items with an equal key the first one stays. */
  static uniqueBy<T>(items: readonly T[], key: keyof T): T[] {
    const seen = new Set<unknown>();
    return items.filter((item) => !seen.has(item[key]) && seen.add(item[key]));
  }

  static unique<T>(items: readonly T[]): T[] {
    return [...new Set(items)];
  }

  /** Whether both have the same length and the same values, in any order. */
  static areEqual<T>(a: readonly T[], b: readonly T[]): boolean {
    return (
      a.length === b.length && a.every((item) => b.includes(item)) && b.every((item) => a.includes(item))
    );
  }

  static findLastIndex<T>(
    items: readonly T[],
    predicate: (item: T, index: number, items: readonly T[]) => boolean,
  ): number {
    return items.findLastIndex(predicate);
  }
}
