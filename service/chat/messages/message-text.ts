import { deltaToText, parseDelta } from '@common/messages/delta';
import { markdownToText } from '@common/messages/plain-text';

/**
 * The text without formats, on one line, and with the names that people had when it was written. Emoji that `emojiOf`
 * doesn't know keep their names.
 */
export function plainText(text: string, emojiOf?: (id: string) => string | undefined): string {
  const delta = parseDelta(text);
  const plain = delta ? deltaToText(delta, true) : markdownToText(text, new Map(), emojiOf);
  return plain.replace(/\s+/g, ' ').trim();
}
