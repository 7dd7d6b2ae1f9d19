/*
 * Renders the lines of a delta as HTML for display. Operations are split into lines, each line
 * gets a block kind from its attributes, and neighbouring lines of one kind are written as one
 * block. Within a line, text is escaped first, then wrapped in format tags, then in a link. No
 * state is kept between calls; the context is only handed down to where emoji and mentions are
 * written.
 */
import { DeltaInsert, DeltaOperation, deltaToText } from '@common/messages/delta';
import { escapeHtml, isSafeAddress, linkStart } from '@common/messages/html';
import { GROUP_PREFIX } from '@common/messages/mentions';

import { DeltaLine, LinePiece, linesOf } from './delta-lines';
import { RenderContext } from './message-format.types';
import { channelMentionHtml, emojiHtml, mentionHtml } from './token-html';

/** The formats that messages have today, from the innermost; all others are dropped. */
const FORMATS: Readonly<Record<string, string>> = {
  code: 'code',
  strike: 'del',
  underline: 'u',
  italic: 'em',
  bold: 'strong',
};

interface ListKind {
  readonly tag: 'ol' | 'ul';
  readonly box?: string;
}

/**
 * Keyed by the raw attribute value, whatever its type, so a missing or unknown value simply isn't
 * found. Both checkbox kinds share the tag of bullets and can therefore stand in one list with
 * them.
 */
const LISTS: ReadonlyMap<unknown, ListKind> = new Map<unknown, ListKind>([
  ['ordered', { tag: 'ol' }],
  ['bullet', { tag: 'ul' }],
  ['checked', { tag: 'ul', box: '☑ ' }],
  ['unchecked', { tag: 'ul', box: '☐ ' }],
]);
/**
 * Bounds the recursion in listHtml, because the indent comes from the message.
 */
const DEEPEST_LIST = 8;

type BlockKind = 'pre' | 'list' | 'blockquote' | 'p' | `h${number}`;

/** Text in the older format as HTML. Only the formats known here become markup. */
export function deltaToDisplayHtml(operations: readonly DeltaOperation[], context: RenderContext): string {
  const inline = ({ pieces }: DeltaLine) => pieces.map((piece) => pieceHtml(piece, context)).join('');
  return groupsOf(linesOf(operations), kindOf)
    .map(([kind, lines]) => {
      switch (kind) {
        case 'pre':
          // Goes through plain text, so formats inside code are dropped.
          return `<pre><code>${lines.map(({ pieces }) => escapeHtml(deltaToText(pieces))).join('\n')}</code></pre>`;
        case 'list':
          return listHtml(lines, inline);
        case 'blockquote':
          return `<blockquote><p>${lines.map(inline).join('<br>')}</p></blockquote>`;
        case 'p':
          return `<p>${lines.map(inline).join('<br>')}</p>`;
        default:
          // Unlike paragraphs, neighbouring headings of one level stay separate elements.
          return lines.map((line) => `<${kind}>${inline(line)}</${kind}>`).join('');
      }
    })
    .join('');
}

/**
 * The order decides when a line has several attributes: code wins over list, list over quote,
 * quote over header.
 */
function kindOf({ attributes }: DeltaLine): BlockKind {
  const level = Number(attributes['header']);
  if (attributes['code-block']) {
    return 'pre';
  }
  if (LISTS.has(attributes['list'])) {
    return 'list';
  }
  if (attributes['blockquote']) {
    return 'blockquote';
  }
  // A missing header gives NaN, which isn't in the list, so the line becomes a paragraph, as does
  // level 7. The text "2" counts as 2.
  return [1, 2, 3, 4, 5, 6].includes(level) ? `h${level}` : 'p';
}

/** Neighbours of the same kind make one block. */
function groupsOf<Item, Kind>(items: readonly Item[], kindOf: (item: Item) => Kind): [Kind, Item[]][] {
  const groups: [Kind, Item[]][] = [];
  for (const item of items) {
    const kind = kindOf(item);
    // Only the last group is compared, so paragraph, list, paragraph stays three groups in their
    // order.
    const last = groups.at(-1);
    if (last?.[0] === kind) {
      last[1].push(item);
    } else {
      groups.push([kind, [item]]);
    }
  }
  return groups;
}

/**
 * A whole number from 0 to 8: 2.7 gives 2, -1 gives 0, 20 gives 8, and a missing or unreadable
 * indent gives 0.
 */
const depthOf = ({ attributes }: DeltaLine) =>
  Math.max(0, Math.min(Math.trunc(Number(attributes['indent'])) || 0, DEEPEST_LIST));

/**
 * Deeper lines are collected under the item before them and written by a recursive call, which
 * ends on an empty list. Indents 0, 1, 2, 1, 0 give two outer items; the first holds the middle
 * three lines, of which the 2 goes under the first 1.
 */
function listHtml(lines: readonly DeltaLine[], inline: (line: DeltaLine) => string): string {
  const items: { kind?: ListKind; line: DeltaLine; nested: DeltaLine[] }[] = [];
  for (const line of lines) {
    const last = items.at(-1);
    if (last && depthOf(line) > depthOf(last.line)) {
      last.nested.push(line);
    } else {
      items.push({ kind: LISTS.get(line.attributes['list']), line, nested: [] });
    }
  }
  // A change between numbers and bullets at one depth starts a new list element.
  return groupsOf(items, ({ kind }) => kind?.tag)
    .map(([tag, group]) => {
      const written = group.map(
        ({ kind, line, nested }) => `<li>${kind?.box ?? ''}${inline(line)}${listHtml(nested, inline)}</li>`,
      );
      return `<${tag}>${written.join('')}</${tag}>`;
    })
    .join('');
}

function pieceHtml({ insert, attributes }: LinePiece, context: RenderContext): string {
  // Empty lines have an empty piece, which would otherwise leave empty format tags behind.
  if (!insert) {
    return '';
  }
  const content = typeof insert === 'string' ? escapeHtml(insert) : insertHtml(insert, context);
  // Walks the known formats, not the attributes, so nesting doesn't depend on the message: bold
  // code is always code inside strong.
  const formatted = Object.entries(FORMATS).reduce(
    (html, [format, tag]) => (attributes[format] ? `<${tag}>${html}</${tag}>` : html),
    content,
  );
  const url = attributes['link'];
  // An address that fails the check costs only the link; the formatted text stays.
  return typeof url === 'string' && isSafeAddress(url) ? `${linkStart(url)}${formatted}</a>` : formatted;
}

function insertHtml({ qvQuillEmoji, mention, halvioLink }: DeltaInsert, context: RenderContext): string {
  if (qvQuillEmoji) {
    const { id, value } = qvQuillEmoji;
    const drawing = context.emojiLookup?.(id);
    // A drawing without a picture is passed over for the native character in the message.
    return emojiHtml(id, drawing?.imageUrl ? drawing : { native: value });
  }
  if (mention) {
    const { id, value, denotationChar } = mention;
    if (denotationChar === '#') {
      return channelMentionHtml(id, value, context);
    }
    return mentionHtml(id, value, context, id.startsWith(GROUP_PREFIX) ? '@' : denotationChar);
  }
  if (halvioLink) {
    const text = escapeHtml(halvioLink.displayText || halvioLink.url);
    return isSafeAddress(halvioLink.url) ? `${linkStart(halvioLink.url)}${text}</a>` : text;
  }
  return '';
}
