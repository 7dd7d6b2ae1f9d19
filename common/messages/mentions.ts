import { codePieces } from './code-pieces';
import { DeltaOperation, insertsOf } from './delta';
import { readablePart } from './readable-part';

// Names have a greatest length: without it, a long text full of openings would be searched to its end for
// each of them.
export const MENTION = /<@([^|<>]+)(?:\|([^>]{0,1000}))?>/g;
export const CHANNEL_MENTION = /<#([^|<>]+)(?:\|([^>]{0,1000}))?>/g;

export const GROUP_PREFIX = 'usergroup:';
/** Whether the id addresses everybody, or all who are online. */
export const isBroadcast = (id: string) => ['all', 'channel', 'here'].includes(id);

/** The text without escaped characters, which must not begin or end a token. */
export function withoutEscapes(text: string): string {
  return readablePart(text).replace(/\\[^]/g, '  ');
}

/** The text in which people are meant: what stands in code, "<@channel>" say, calls nobody. */
export function withoutCode(text: string): string {
  return codePieces(readablePart(text))
    .map((piece) => (piece.kind === 'text' ? piece.text : ' '))
    .join('');
}

export interface ExtractedMentions {
  readonly userIds: string[];
  readonly channelIds: string[];
  readonly groupIds: string[];
  readonly hasChannelMention: boolean;
  readonly hasHereMention: boolean;
}

/** The people, groups and channels that a text mentions, in order of appearance. Code is included. */
export function extractMentions(text: string | readonly DeltaOperation[]): ExtractedMentions {
  const ids = typeof text === 'string' ? mentionedIds(text, MENTION) : deltaMentions(text, false);
  return {
    userIds: ids.filter((id) => !isBroadcast(id) && !id.startsWith(GROUP_PREFIX)),
    groupIds: ids.filter((id) => id.startsWith(GROUP_PREFIX)).map((id) => id.slice(GROUP_PREFIX.length)),
    channelIds: typeof text === 'string' ? mentionedIds(text, CHANNEL_MENTION) : deltaMentions(text, true),
    hasChannelMention: ids.includes('all') || ids.includes('channel'),
    hasHereMention: ids.includes('here'),
  };
}

function mentionedIds(text: string, token: RegExp): string[] {
  return Array.from(withoutEscapes(text).matchAll(token), ([, id = '']) => id);
}

function deltaMentions(operations: readonly DeltaOperation[], ofChannels: boolean): string[] {
  return insertsOf(operations).flatMap(({ mention }) =>
    mention && (mention.denotationChar === '#') === ofChannels ? [mention.id] : [],
  );
}
