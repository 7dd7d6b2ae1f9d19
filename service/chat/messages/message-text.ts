import { deltaToText, parseDelta } from '@common/messages/delta';
import { CHANNEL_MENTION, GROUP_PREFIX, MENTION } from '@common/messages/mentions';

/** No token starts behind an odd number of backslashes. */
const unescaped = ({ source }: RegExp) => new RegExp(`(?<!(?<!\\\\)(?:\\\\\\\\)*\\\\)${source}`, 'g');
const PERSON_TOKEN = unescaped(MENTION);
const CHANNEL_TOKEN = unescaped(CHANNEL_MENTION);

/** What a notification shows of a text: no marks, mentions by name, everything on one line. */
export function plainText(text: string): string {
  const delta = parseDelta(text);
  const plain = delta
    ? deltaToText(delta, true)
    : text
        .replace(
          PERSON_TOKEN,
          (_token, id: string, label?: string) => `@${label ?? id.replace(GROUP_PREFIX, '')}`,
        )
        .replace(CHANNEL_TOKEN, (_token, id: string, label?: string) => `#${label ?? id}`)
        .replace(/```[^\n`]*\n?/g, '')
        .replace(/^[ \t]*(?:#{1,6}|>|[-*+]|\d+\.)\s+/gm, '')
        .replace(/\[([^[\]]+)\]\([^)\n]{1,2000}\)/g, '$1')
        .replace(/(\*{1,3}|~~|\+\+|`)(?=\S)(.+?)\1/g, '$2')
        .replace(/\\([\\*_~`<>[\]+])/g, '$1');
  return plain.replace(/\s+/g, ' ').trim();
}
