/** The emoji that occur in the demo's messages in the old format, which contains their characters. */
const NATIVE: Readonly<Record<string, string>> = { tada: '🎉', eyes: '👀', coffee: '☕' };

const PIECE =
  /\*\*(?<bold>[^*]+)\*\*|:(?<emoji>\w+):|<(?<sign>[@#])(?<id>[^|>]+)\|(?<label>[^>]*)>|\[(?<title>[^\]]+)\]\((?<url>[^)]+)\)/g;

/** Writes a text in the format that messages had before markdown, for the oldest ones in the demo. */
export function toDelta(text: string): string {
  return JSON.stringify(
    text.split('\n').flatMap((line) => {
      const isItem = line.startsWith('- ');
      const end = { insert: '\n', ...(isItem && { attributes: { list: 'bullet' } }) };
      return [...insertsOf(isItem ? line.slice(2) : line), end];
    }),
  );
}

function insertsOf(line: string): object[] {
  const inserts: object[] = [];
  let end = 0;
  for (const match of line.matchAll(PIECE)) {
    const { bold, emoji, sign, id, label, title, url } = match.groups ?? {};
    if (match.index > end) {
      inserts.push({ insert: line.slice(end, match.index) });
    }
    end = match.index + match[0].length;
    inserts.push(
      bold
        ? { insert: bold, attributes: { bold: true } }
        : emoji
          ? { insert: { qvQuillEmoji: { id: emoji, value: NATIVE[emoji] ?? `:${emoji}:` } } }
          : id
            ? { insert: { mention: { id, value: label, denotationChar: sign } } }
            : { insert: { halvioLink: { url, displayText: title } } },
    );
  }
  return end < line.length ? [...inserts, { insert: line.slice(end) }] : inserts;
}
