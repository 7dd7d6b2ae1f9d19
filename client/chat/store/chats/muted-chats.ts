type Ids = ReadonlySet<string>;

/**
 * The ids as the service lists them. Chats that were muted or unmuted since it was asked stay as they are
 * now.
 */
export function withListedMutes(held: Ids, before: Ids, listed: readonly string[]): Ids {
  const isNews = (id: string) => held.has(id) !== before.has(id);
  return new Set([...listed.filter((id) => !isNews(id)), ...[...held].filter(isNews)]);
}

export function withMute(held: Ids, chatId: string, isMuted: boolean): Ids {
  if (held.has(chatId) === isMuted) {
    return held;
  }
  return new Set(isMuted ? [...held, chatId] : [...held].filter((id) => id !== chatId));
}
