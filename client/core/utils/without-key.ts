/** The map without one of its entries, for signals whose maps are never changed in place. */
export function withoutKey<Key, Value>(map: ReadonlyMap<Key, Value>, key: Key): Map<Key, Value> {
  const others = new Map(map);
  others.delete(key);
  return others;
}
