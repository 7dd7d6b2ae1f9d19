import { fold } from '../../core/database';

/** So many words narrow a search down; a whole pasted page of them would only make it slow. */
const MOST_WORDS = 12;

/**
 * The full-text query for what somebody typed: every word has to occur, or be the beginning of a longer one.
 * Words that another one begins with add nothing. Without any word there is no query.
 */
export function matchOf(text: string): string | undefined {
  const words = [...new Set(fold(text).match(/[\p{L}\p{M}\p{N}]+/gu))].slice(0, MOST_WORDS);
  const needed = words.filter((word) => !words.some((other) => other !== word && other.startsWith(word)));
  return needed.map((word) => `"${word}"*`).join(' ') || undefined;
}
