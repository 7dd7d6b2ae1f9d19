/*
 * The tokens of the message format. The reader matches them after escaped characters are taken out;
 * whoever searches a text as it was written uses `withoutEscapes`.
 */
export const EMOJI = /:([A-Za-z0-9_+-]+(?:::skin-tone-[1-6])?):/g;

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
