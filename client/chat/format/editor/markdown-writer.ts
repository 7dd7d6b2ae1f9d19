import { Editor } from '@tiptap/core';
import { Mark, Node } from '@tiptap/pm/model';

import { isBroadcast } from '@common/messages/mentions';

import { escapeLineStart, escapeMarkdownText } from '../escapes';
import { EmojiAttributes } from './emoji-node';
import { LinkAttributes } from './link-node';
import { placedCells } from './placed-cells';
import { columnAlignments } from './table-alignment-sync';

/** Keeps an empty paragraph from vanishing, and neighbouring formats from running together. */
const ZERO_WIDTH_SPACE = '\u200B';
const INVISIBLE = /[\s\u200B]/g;
const LIST_INDENT = 4;

const DELIMITERS: Readonly<Record<string, string>> = {
  bold: '**',
  italic: '*',
  strike: '~~',
  halvioUnderline: '++',
};

/** The message text that an editor's document stands for. */
export function serializeEditorToMarkdown(editor: Editor): string {
  return writeMarkdown(editor.state.doc);
}

export function writeMarkdown(document: Node): string {
  return writeBlocks(document);
}

/** Empty lines that a blank paragraph stands for; 0 for one that says something. */
function blankLinesOf({ type, children }: Node): number {
  const isBlank = (node: Node) => isBreak(node) || (node.isText && !node.text?.replace(INVISIBLE, ''));
  return type.name === 'paragraph' && children.every(isBlank) ? children.filter(isBreak).length + 1 : 0;
}

/** Blocks with a blank line between them and one more for each blank paragraph; none at the ends. */
function writeBlocks(parent: Node): string {
  const isItem = parent.type.name === 'listItem';
  let wasList = false;
  let result = '';
  let pending = 0;
  parent.forEach((block) => {
    const blankLines = blankLinesOf(block);
    if (blankLines > 0) {
      pending += blankLines;
      return;
    }
    // In a list, or after one, indented text would become part of an item.
    const isListed = block.type.name === 'paragraph' && (isItem || wasList);
    const written = writeBlock(block);
    result += (result && '\n'.repeat(2 + pending)) + (isListed ? written.replace(/^[ \t]+/gm, '') : written);
    pending = 0;
    wasList = /List$/.test(block.type.name);
  });
  return result.replace(/^\n+|\n+$/g, '');
}

function writeBlock(block: Node): string {
  switch (block.type.name) {
    case 'heading':
      return `${'#'.repeat(block.attrs['level'])} ${writeHeading(block)}`;
    case 'codeBlock':
      return writeCodeBlock(block);
    case 'blockquote':
      return writeBlocks(block).replace(/^/gm, '> ');
    case 'bulletList':
      return writeList(block, () => '- ');
    case 'orderedList':
      return writeList(block, (index) => `${(block.attrs['start'] ?? 1) + index}. `);
    case 'table':
      return writeTable(block);
    case 'horizontalRule':
      return '---';
    default:
      return writeInline(block)
        .replace(/^[ \t]+$/gm, '')
        .split('\n')
        .map(escapeLineStart)
        .join('\n');
  }
}

/** A heading is one line, and closing "#" signs would be read as decoration. */
const writeHeading = (block: Node) =>
  writeInline(block)
    .replaceAll('\n', ' ')
    .trim()
    .replace(/(?<!\S)#+$/, '\\$&');

const longestRun = (text: string) => Math.max(0, ...Array.from(text.matchAll(/`+/g), ([run]) => run.length));

function writeCodeBlock({ attrs, textContent }: Node): string {
  const fence = '`'.repeat(Math.max(3, longestRun(textContent) + 1));
  return `${fence}${attrs['language'] ?? ''}\n${textContent}\n${fence}`;
}

function writeList(list: Node, markerOf: (index: number) => string): string {
  return list.children
    .map((item, index) => {
      const marker = markerOf(index);
      const indent = ' '.repeat(Math.max(LIST_INDENT, marker.length));
      const first = item.children.find((block) => !blankLinesOf(block));
      // All blocks of an item stand at one depth, even if the first of them stands beside the marker.
      const start = !first || first.type.name === 'paragraph' ? marker : marker.padEnd(indent.length);
      const content = writeBlocks(item)
        .trimEnd()
        // A rule of dashes right after the marker "-" would be read together with it.
        .replace(/^---$/m, (rule, position) => (position === 0 ? '***' : rule));
      return start + content.replace(/\n(?=.)/g, `\n${indent}`);
    })
    .join('\n');
}

/** Joins the blocks of a table cell, which is written as one line. */
const inOneParagraph = ({ children, type }: Node) =>
  type.schema.node(
    'paragraph',
    null,
    children.flatMap(({ children }, index) => [
      ...(index > 0 ? [type.schema.node('hardBreak')] : []),
      ...children,
    ]),
  );

function writeTable(table: Node): string {
  const cells = placedCells(table);
  const width = Math.max(0, ...cells.map(({ column }) => column + 1));
  if (width === 0) {
    return '';
  }
  const rows = table.children.map(() => Array<string>(width).fill(''));
  for (const { cell, row, column } of cells) {
    const text = writeInline(inOneParagraph(cell), true);
    rows[row]?.splice(column, 1, text.replaceAll('|', '\\|').replace(/\s+/g, ' ').trim());
  }
  const hasHeader = table.firstChild?.children.some(({ type }) => type.name === 'tableHeader');
  const [header = [], ...body] = hasHeader ? rows : [Array<string>(width).fill(''), ...rows];
  const alignments = columnAlignments(table);
  const rule = header.map((_, column) => alignmentRule(alignments[column]));
  return [header, rule, ...body].map((cells) => `| ${cells.join(' | ')} |`).join('\n');
}

function alignmentRule(align?: string | null): string {
  switch (align) {
    case 'left':
      return ':---';
    case 'right':
      return '---:';
    case 'center':
      return ':---:';
    default:
      return '---';
  }
}

const isStarred = ({ type }: Mark) => type.name === 'bold' || type.name === 'italic';

const isUnderlined = ({ marks }: Node) => marks.some(({ type }) => type.name === 'halvioUnderline');
const isBreak = ({ type }: Node) => type.name === 'hardBreak';

/** A block's text with its marks; mentions in table cells go without their names. */
function writeInline(block: Node, isCell = false): string {
  let result = '';
  const open: Mark[] = [];

  const close = (keep: readonly Mark[]) => {
    // Formats have to be nested. One that goes on is closed and opened again, so that none ends inside
    // another and no star stands alone among stars.
    const keepsStars = Mark.sameSet(open.filter(isStarred), keep.filter(isStarred));
    const first = open.findIndex((mark) => !mark.isInSet(keep) || (isStarred(mark) && !keepsStars));
    for (const mark of first < 0 ? [] : open.splice(first).reverse()) {
      // The delimiter goes before trailing blanks: next to a blank it wouldn't count.
      const written = result.trimEnd();
      result = written + DELIMITERS[mark.type.name] + result.slice(written.length);
    }
  };

  const underlinedLines = new Set<number>();
  let line = 0;
  block.forEach((node) => {
    if (isBreak(node)) {
      line += Number(!isCell);
    } else if (isUnderlined(node)) {
      underlinedLines.add(line);
    }
  });
  line = 0;

  block.forEach((node) => {
    if (isBreak(node)) {
      line += Number(!isCell);
      close([]);
      result += '\n';
      return;
    }
    const text = node.isText ? (node.text ?? '') : '';
    const isBlank = node.isText && !text.trim();
    const marks = node.marks.filter(({ type }) => type.name in DELIMITERS);
    close(marks);
    if (isBlank) {
      result += text;
      return;
    }
    const [blank = ''] = /^\s*/.exec(text) ?? [];
    const opening = marks.filter((mark) => !mark.isInSet(open));
    result += opening.length > 0 ? blank : '';
    for (const mark of opening) {
      const delimiter = DELIMITERS[mark.type.name] ?? '';
      // Stars that end one format and begin the next would be read as one run.
      const isRun = delimiter.startsWith('*') && /(?<!\\)\*$/.test(result) && !open.some(isStarred);
      result += (isRun ? ZERO_WIDTH_SPACE : '') + delimiter;
      open.push(mark);
    }
    const isCode = node.marks.some(({ type }) => type.name === 'code');
    const written = opening.length > 0 ? text.slice(blank.length) : text;
    if (node.isText) {
      result += isCode
        ? writeCodeSpan(isCell ? cellCode(written) : written)
        : escapeMarkdownText(written, underlinedLines.has(line));
    } else {
      result += writeToken(node, isCell);
    }
  });
  close([]);
  return result;
}

/**
 * Table cells keep only single blanks. The invisible character keeps a backslash from escaping the escape of
 * a border.
 */
const cellCode = (text: string) =>
  text.replace(/\s+/g, ' ').trim().replaceAll('\\|', `\\${ZERO_WIDTH_SPACE}|`);

/** Delimiters of a length that doesn't occur inside, and a blank where a backtick touches them. */
function writeCodeSpan(text: string): string {
  const runs = new Set(Array.from(text.matchAll(/`+/g), ([run]) => run.length));
  let length = 1;
  while (runs.has(length)) {
    length++;
  }
  const fence = '`'.repeat(length);
  const pad = /^`|`$|^ .*[^ ].* $/.test(text) ? ' ' : '';
  return `${fence}${pad}${text}${pad}${fence}`;
}

function writeToken({ type, attrs }: Node, isCell: boolean): string {
  const { id } = attrs;
  // Leaves out characters that would end the name or begin a format in it.
  const label = oneLine(String(attrs['label'] || id).replace(/[>\\`]/g, ''));
  const name = isCell ? '' : `|${label}`;
  switch (type.name) {
    case 'mention':
      return isBroadcast(id) ? `<@${id}>` : `<@${id}${name}>`;
    case 'groupMention':
      return `<@usergroup:${id}${name}>`;
    case 'channelMention':
      return `<#${id}${name}>`;
    case 'halvioEmoji':
      return (attrs as EmojiAttributes).colons ?? `:${id}:`;
    case 'halvioLink':
      return writeLink(attrs as LinkAttributes);
    default:
      return '';
  }
}

/** Characters that would end an address, or that are read before links are. */
const UNSAFE_IN_ADDRESS = /[\s()<>\\|`]/g;
const escapedInAddress = (character: string) =>
  // `encodeURIComponent` leaves parentheses as they are.
  encodeURIComponent(character).replace('(', '%28').replace(')', '%29');

function writeLink({ url, displayText }: LinkAttributes): string {
  const name = escapeMarkdownText(oneLine(displayText || url));
  return `[${name}](${url.replace(UNSAFE_IN_ADDRESS, escapedInAddress)})`;
}

const oneLine = (text: string) => text.replace(/\s+/g, ' ').trim();
