import { replaceAddresses, withWholeAddresses } from './addresses';
import { codePieces, codeText } from './code-pieces';
import { withoutEmphasis } from './emphasis';
import { replaceLinks } from './links';
import { CHANNEL_MENTION, GROUP_PREFIX, MENTION } from './mentions';
import { Placeholders } from './placeholders';
import { readablePart } from './readable-part';
import { hasCellBorder, isSeparatorRow } from './tables';
import { replaceEmoji } from './tokens';

/** Only `get` is needed, so the maps of the client's stores fit as they are. */
export type Lookup<Value> = Pick<ReadonlyMap<string, Value>, 'get'>;

export type UsersMap = Lookup<{ readonly displayName?: string }>;

/** What people, groups and channels are called now. In tables, mentions are written without their names. */
export interface CurrentNames {
  readonly usersMap: UsersMap;
  readonly groupNames?: Lookup<string>;
  readonly channelResolutions?: Lookup<{ readonly name?: string }>;
  /** Where a text has names of its own, those stay. */
  readonly onlyFillGaps?: boolean;
}

/** What a line begins with in headings, quotes and lists, also in one inside another. */
const LINE_MARKERS = /^(?:[ \t]*(?:#{1,6}|>|[-*+]|\d+\.)\s+)+/gm;

/**
 * Message text for notifications, previews and names: no formatting, no escapes. Emoji that `emojiOf` doesn't know keep
 * their codes.
 */
export function markdownToText(
  markdown: string,
  { usersMap, groupNames, channelResolutions, onlyFillGaps }: CurrentNames,
  emojiOf: (id: string) => string | undefined = () => undefined,
): string {
  const placeholders = new Placeholders();
  const nameOf = (current: string | undefined, written: string | undefined) =>
    onlyFillGaps ? written || current : current || written;
  // In code, formatting characters are ordinary ones.
  const withoutCode = codePieces(placeholders.holdMarks(flattenTables(readablePart(markdown))))
    .map((piece) =>
      piece.kind === 'text'
        ? withWholeAddresses(piece.text)
        : placeholders.hold('', piece.text, codeText(piece)),
    )
    .join('');
  const withoutLinks = replaceLinks(placeholders.holdEscapes(withoutCode), ({ label }) => label);
  const text = replaceAddresses(withoutLinks, (address) => placeholders.hold('', address))
    .replace(MENTION, (source, id: string, label?: string) => {
      const groupId = id.startsWith(GROUP_PREFIX) ? id.slice(GROUP_PREFIX.length) : undefined;
      const name = groupId ? groupNames?.get(groupId) : usersMap.get(id)?.displayName;
      return placeholders.hold('', source, `@${nameOf(name, label) || groupId || id}`);
    })
    .replace(CHANNEL_MENTION, (source, id: string, label?: string) =>
      placeholders.hold(
        '',
        source,
        // Whoever may open a channel knows its name.
        `#${nameOf(channelResolutions?.get(id)?.name, label) || 'private channel'}`,
      ),
    );
  const withEmoji = replaceEmoji(text, (id, source) => {
    const emoji = emojiOf(id);
    return emoji && placeholders.hold('', source, emoji);
  });
  return placeholders.text(withoutEmphasis(withEmoji).replace(LINE_MARKERS, ''));
}

/** Turns tables into lines of words. */
function flattenTables(markdown: string): string {
  return markdown
    .split(/(\n{2,})/)
    .map((chunk) => {
      const lines = chunk.split('\n');
      return lines.some(isSeparatorRow)
        ? lines
            .filter((line) => !isSeparatorRow(line))
            .map(flattenRow)
            .join('\n')
        : chunk;
    })
    .join('');
}

function flattenRow(line: string): string {
  if (!hasCellBorder(line)) {
    return line;
  }
  return line
    .replace(/^\s*\|/, '')
    .replace(/(?<!\\)\|\s*$/, '')
    .split(/(?<!\\)\|/)
    .map((cell) => cell.trim())
    .join(' ')
    .replaceAll('\\|', '|')
    .trim();
}
