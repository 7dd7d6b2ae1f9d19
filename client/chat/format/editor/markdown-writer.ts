import { Editor } from '@tiptap/core';
import { Mark, Node } from '@tiptap/pm/model';

import { isSeparatorRow } from '../blank-lines';
import { isBroadcast } from '../tokens';
import { EmojiAttributes } from './emoji-node';
import { LinkAttributes } from './link-node';
import { columnAlignments } from './table-alignment-sync';

/** Stands in an empty paragraph that would vanish otherwise, and between formats that would run together. */
const ZERO_WIDTH_SPACE = '\u200B';
const LIST_INDENT = '    ';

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

/**
 * Plain text in which no character means anything but itself. Beside an underline even a single plus
 * could join its delimiter.
 */
export function escapeMarkdownText(text: string, besideUnderline = false): string {
  return text
    .replace(/[\\*_~`<>[\]]/g, '\\$&')
    .replace(besideUnderline ? /\+(?=\+|\s*$)|(?<=\+|^\s*)\+/g : /\+(?=\+)|(?<=\+)\+/g, '\\+');
}

/** What would make a line of plain text a heading, an item, a rule or a table. */
function escapeLineStart(line: string): string {
  return isSeparatorRow(line)
    ? line.replace('-', '\\-')
    : line
        .replace(/^(\s*)(#{1,6}(?=\s|$)|[-+](?=\s|$)|-{2,}\s*$)/, (_, blank, marker) => `${blank}\\${marker}`)
        .replace(/^(\s*\d+)([.)])(?=\s|$)/, '$1\\$2');
}

/** Empty lines that a blank paragraph stands for; 0 for one that says something. */
function blankLinesOf({ type, content, childCount, textContent }: Node): number {
  if (type.name !== 'paragraph') {
    return 0;
  }
  if (childCount === 0 || textContent === ZERO_WIDTH_SPACE) {
    return 1;
  }
  let onlyBreaks = true;
  content.forEach((child) => (onlyBreaks &&= child.type.name === 'hardBreak'));
  return onlyBreaks ? childCount + 1 : 0;
}

/** Blocks with a blank line between them and one more for each blank paragraph; none at the ends. */
function writeBlocks(parent: Node): string {
  const isItem = parent.type.name === 'listItem';
  let result = '';
  let pending = 0;
  parent.forEach((block) => {
    const blankLines = blankLinesOf(block);
    if (blankLines > 0) {
      pending += blankLines;
      return;
    }
    const written = writeBlock(block);
    // More than one blank line would end the list.
    result += isItem
      ? (result && '\n\n') + written.replace(/^\n+|\n+$/g, '')
      : (result && '\n'.repeat(2 + pending)) + written;
    pending = 0;
  });
  return result;
}

function writeBlock(block: Node): string {
  switch (block.type.name) {
    case 'heading':
      return `${'#'.repeat(block.attrs['level'])} ${writeInline(block).replaceAll('\n', ' ')}`;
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
      return writeInline(block).split('\n').map(escapeLineStart).join('\n');
  }
}

const longestRun = (text: string) => Math.max(0, ...Array.from(text.matchAll(/`+/g), ([run]) => run.length));

function writeCodeBlock({ attrs, textContent }: Node): string {
  const fence = '`'.repeat(Math.max(3, longestRun(textContent) + 1));
  return `${fence}${attrs['language'] ?? ''}\n${textContent}\n${fence}`;
}

function writeList(list: Node, marker: (index: number) => string): string {
  return list.children
    .map((item, index) => marker(index) + writeBlocks(item).replace(/\n(?=.)/g, `\n${LIST_INDENT}`))
    .join('\n');
}

function writeTable(table: Node): string {
  const rows = table.children.map((row) =>
    row.children.map((cell) =>
      cell.children
        .map((paragraph) => writeInline(paragraph, true))
        .join(' ')
        .replaceAll('|', '\\|')
        .replace(/\s+/g, ' ')
        .trim(),
    ),
  );
  const width = Math.max(0, ...rows.map((row) => row.length));
  if (width === 0) {
    return '';
  }
  const hasHeader = table.firstChild?.children.some(({ type }) => type.name === 'tableHeader');
  const [header = [], ...body] = hasHeader ? rows : [[], ...rows];
  const alignments = columnAlignments(table);
  const line = (cells: readonly string[]) =>
    `| ${Array.from({ length: width }, (_, column) => cells[column] ?? '').join(' | ')} |`;
  const rule = Array.from({ length: width }, (_, column) => alignmentRule(alignments[column]));
  return [header, rule, ...body].map(line).join('\n');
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

/** A block's text with its marks; mentions in table cells go without their names. */
function writeInline(block: Node, isCell = false): string {
  let result = '';
  const open: Mark[] = [];

  const close = (keep: readonly Mark[]) => {
    // One that goes on is opened again, so that none ends inside another.
    const first = open.findIndex((mark) => !mark.isInSet(keep));
    for (const mark of first < 0 ? [] : open.splice(first).reverse()) {
      // Blanks go outside: a delimiter beside one would not count.
      const written = result.trimEnd();
      result = written + DELIMITERS[mark.type.name] + result.slice(written.length);
    }
  };

  const isUnderlined = (index: number) =>
    block.maybeChild(index)?.marks.some(({ type }) => type.name === 'halvioUnderline');

  block.forEach((node, _offset, index) => {
    if (node.type.name === 'hardBreak') {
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
        ? writeCodeSpan(written)
        : escapeMarkdownText(written, [index - 1, index, index + 1].some(isUnderlined));
    } else {
      result += writeToken(node, isCell);
    }
  });
  close([]);
  return result;
}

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
  const label = String(attrs['label'] || id).replaceAll('>', '');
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

const ADDRESS_ESCAPES: Readonly<Record<string, string>> = {
  ' ': '%20',
  '(': '%28',
  ')': '%29',
  '<': '%3C',
  '>': '%3E',
  '\\': '%5C',
};

function writeLink({ url, displayText }: LinkAttributes): string {
  const address = url.replace(/[ ()<>\\]/g, (character) => ADDRESS_ESCAPES[character] ?? character);
  return `[${escapeMarkdownText(displayText || url)}](${address})`;
}
