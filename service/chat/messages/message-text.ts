import { deltaToText, parseDelta } from '@common/messages/delta';
import { markdownToText } from '@common/messages/plain-text';

/** What a notification shows of a text: no marks, everything on one line. People are called as they were then. */
export function plainText(text: string): string {
  const delta = parseDelta(text);
  const plain = delta ? deltaToText(delta, true) : markdownToText(text, new Map());
  return plain.replace(/\s+/g, ' ').trim();
}
