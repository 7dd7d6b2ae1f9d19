/*
 * Patterns for the tokens of the message format. The reader applies them after it has taken out escaped
 * characters; to search a text as it was written, use `withoutEscapes` first.
 */
export const EMOJI = /:([A-Za-z0-9_+-]+(?:::skin-tone-[1-6])?):/g;

/**
 * Replaces emoji codes. In "12:30:tada:" only the last part is one: a colon that ended nothing may begin the
 * next code.
 */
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
