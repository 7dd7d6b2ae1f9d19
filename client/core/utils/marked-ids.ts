type Ids = ReadonlySet<string>;

/** The ids as the service lists them. Those that were added or removed since it was asked stay as they are now. */
export function withListed(ids: Ids, before: Ids, listed: readonly string[]): Ids {
  const isNews = (id: string) => ids.has(id) !== before.has(id);
  return new Set([...listed.filter((id) => !isNews(id)), ...[...ids].filter(isNews)]);
}

/** Adds the changed ids to the set or removes them from it. Gives the same set when nothing changes. */
export function withMarked(ids: Ids, changed: readonly string[], isIn: boolean): Ids {
  const news = changed.filter((id) => ids.has(id) !== isIn);
  if (!news.length) {
    return ids;
  }
  const marked = new Set(ids);
  news.forEach((id) => (isIn ? marked.add(id) : marked.delete(id)));
  return marked;
}
