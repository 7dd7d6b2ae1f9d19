import { deltaToText, parseDelta } from '@common/messages/delta';

/** Whom a text calls: single people, groups, everybody in the chat, or those who are online. */
export interface Mentions {
  readonly userIds: readonly string[];
  readonly groupIds: readonly string[];
  readonly everybody: boolean;
  readonly online: boolean;
}

const GROUP = 'usergroup:';
/** `<@id>` or `<@id|label>`, unless an odd number of backslashes stands before it. */
const PERSON_TOKEN = /(?<!(?<!\\)(?:\\\\)*\\)<@([^|<>]+)(?:\|([^>]{0,1000}))?>/g;
const CHANNEL_TOKEN = /(?<!(?<!\\)(?:\\\\)*\\)<#([^|<>]+)(?:\|([^>]{0,1000}))?>/g;

export function mentionsIn(text: string): Mentions {
  const delta = parseDelta(text);
  const ids = delta
    ? delta.flatMap(({ insert }) =>
        typeof insert === 'object' && insert.mention && insert.mention.denotationChar !== '#'
          ? [insert.mention.id]
          : [],
      )
    : [...text.matchAll(PERSON_TOKEN)].map((match) => match[1] ?? '');
  const isBroadcast = (id: string) => id === 'all' || id === 'channel' || id === 'here';
  return {
    userIds: ids.filter((id) => !isBroadcast(id) && !id.startsWith(GROUP)),
    groupIds: ids.filter((id) => id.startsWith(GROUP)).map((id) => id.slice(GROUP.length)),
    everybody: ids.includes('all') || ids.includes('channel'),
    online: ids.includes('here'),
  };
}

/** What a notification shows of a text: no marks, mentions by name, everything on one line. */
export function plainText(text: string): string {
  const delta = parseDelta(text);
  const plain = delta
    ? deltaToText(delta, true)
    : text
        .replace(PERSON_TOKEN, (_token, id: string, label?: string) => `@${label ?? id.replace(GROUP, '')}`)
        .replace(CHANNEL_TOKEN, (_token, id: string, label?: string) => `#${label ?? id}`)
        .replace(/```[^\n`]*\n?/g, '')
        .replace(/^[ \t]*(?:#{1,6}|>|[-*+]|\d+\.)\s+/gm, '')
        .replace(/\[([^[\]]+)\]\([^)\n]{1,2000}\)/g, '$1')
        .replace(/(\*{1,3}|~~|\+\+|`)(?=\S)(.+?)\1/g, '$2')
        .replace(/\\([\\*_~`<>[\]+])/g, '$1');
  return plain.replace(/\s+/g, ' ').trim();
}
