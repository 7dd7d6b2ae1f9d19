/*
 * The tokens of the message format. The reader matches them after escaped characters are taken out;
 * whoever searches a text as it was written uses `withoutEscapes`.
 */
// Names have an end somewhere: without one a long text full of openings would be searched to its end for each.
export const MENTION = /<@([^|<>]+)(?:\|([^>]{0,1000}))?>/g;
export const CHANNEL_MENTION = /<#([^|<>]+)(?:\|([^>]{0,1000}))?>/g;
export const EMOJI = /:([A-Za-z0-9_+-]+(?:::skin-tone-[1-6])?):/g;
/** These ids call everybody, or all who are online. */
export const isBroadcast = (id: string) => ['all', 'channel', 'here'].includes(id);

/** Parentheses in an address may come in pairs. */
export const LINK = /\[([^[\]\n]+)\]\(((?:[^()\n]|\([^()\n]*\))+|[^)\n]+)\)/g;

/** The text without escaped characters, so that none of them starts or ends a token. */
export function withoutEscapes(text: string): string {
  return text.replace(/\\[^]/g, '  ');
}

/** Of "12:30:tada:" only the last part is an emoji: a colon that closed nothing may open the next. */
export function replaceEmoji(
  text: string,
  replacement: (id: string, source: string) => string | undefined,
): string {
  const emoji = new RegExp(EMOJI, 'g');
  let result = '';
  let end = 0;
  for (let match = emoji.exec(text); match; match = emoji.exec(text)) {
    const [source, id = ''] = match;
    const replaced = replacement(id, source);
    if (replaced === undefined) {
      emoji.lastIndex = match.index + source.length - 1;
    } else {
      result += text.slice(end, match.index) + replaced;
      end = emoji.lastIndex;
    }
  }
  return result + text.slice(end);
}
