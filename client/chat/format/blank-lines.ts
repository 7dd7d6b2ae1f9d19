import { BREAK, SHIELDED_FENCE } from './marks';

const RUN = /\n{3,}/g;
const SEPARATOR_ROW = /^(?=.*-)(?=.*\|)[ \t|:-]+$/;
const CELL_BORDER = /(?<!\\)\|/;
const BLOCK_LINE = /^[ \t]*(?:\d+[.)] |[-*+] |#{1,6} |>|(?:-{3,}|\*{3,}|_{3,}) *$)/;
const EMPTY_PARAGRAPH = '\u200B\n\n';

export function isSeparatorRow(line: string): boolean {
  return SEPARATOR_ROW.test(line);
}

export function hasCellBorder(line: string): boolean {
  return CELL_BORDER.test(line);
}

function endsInTable(text: string): boolean {
  const lines = text.slice(text.lastIndexOf('\n\n') + 1).split('\n');
  return hasCellBorder(lines.at(-1) ?? '') && lines.some(isSeparatorRow);
}

function startsWithBlock(text: string): boolean {
  const [first = '', second = ''] = text.split('\n', 2);
  return BLOCK_LINE.test(first) || (hasCellBorder(first) && isSeparatorRow(second));
}

/** Markdown swallows blank lines beyond the first; people who wrote them want to see them. */
export function blankLinesForDisplay(text: string): string {
  return text
    .split(SHIELDED_FENCE)
    .map((piece, index) =>
      index % 2
        ? piece
        : piece.replace(RUN, ({ length }, start: number) =>
            start === 0 || endsInTable(piece.slice(0, start))
              ? `\n\n${`${BREAK}\n\n`.repeat(length - 2)}`
              : `${BREAK.repeat(length - 1)}\n\n`,
          ),
    )
    .join('');
}

/**
 * The same for the editor, whose document has to give back exactly the newlines that were written:
 * breaks inside a paragraph where text stands on both sides, empty paragraphs between blocks.
 */
export function blankLinesForEditor(text: string): string {
  const pieces = text.split(SHIELDED_FENCE);
  return pieces
    .map((piece, index) =>
      index % 2
        ? piece
        : piece.replace(RUN, ({ length }, start: number) => {
            const end = start + length;
            const afterCode = index > 0 && start === 0;
            const beforeCode = index < pieces.length - 1 && end === piece.length;
            const before = piece.slice(0, start);
            const nextIsBlock = beforeCode || startsWithBlock(piece.slice(end));
            const previousIsBlock =
              afterCode || BLOCK_LINE.test(before.slice(before.lastIndexOf('\n') + 1)) || endsInTable(before);
            if (previousIsBlock && nextIsBlock) {
              return `\n\n${EMPTY_PARAGRAPH.repeat(length - 2)}`;
            }
            if (nextIsBlock && !beforeCode) {
              return `${BREAK.repeat(length - 2)}\n\n`;
            }
            if (previousIsBlock && !afterCode) {
              return `\n\n${BREAK.repeat(length - 2)}`;
            }
            const codeEdges = Number(afterCode) + Number(beforeCode);
            return `${afterCode ? '\n' : ''}${BREAK.repeat(Math.max(0, length - 2 * codeEdges))}${beforeCode ? '\n' : ''}`;
          }),
    )
    .join('');
}
