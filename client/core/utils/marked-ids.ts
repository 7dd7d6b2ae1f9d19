/** Adds the changed ids to the set or removes them from it. Gives the same set when nothing changes. */
export function withMarked(
  ids: ReadonlySet<string>,
  changed: readonly string[],
  isIn: boolean,
): ReadonlySet<string> {
  const news = changed.filter((id) => ids.has(id) !== isIn);
  if (!news.length) {
    return ids;
  }
  const marked = new Set(ids);
  news.forEach((id) => (isIn ? marked.add(id) : marked.delete(id)));
  return marked;
}
