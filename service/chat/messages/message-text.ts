import { deltaToText, parseDelta } from '@common/messages/delta';
import { markdownToText } from '@common/messages/plain-text';

/**
 * The text for notifications: without formats, on one line, and with the names that people had when it was
 * written.
 */
export function plainText(text: string): string {
  const delta = parseDelta(text);
  const plain = delta ? deltaToText(delta, true) : markdownToText(text, new Map());
  return plain.replace(/\s+/g, ' ').trim();
}
