/** A stretch of message text: code, which stays as written, or anything else. */
export interface TextPiece {
  readonly kind: 'text' | 'span' | 'fence';
  readonly text: string;
}

/** An odd number of backslashes before a character takes its meaning away. */
function isEscaped(text: string, index: number): boolean {
  let start = index;
  while (text[start - 1] === '\\') {
    start--;
  }
  return (index - start) % 2 === 1;
}

/** What may stand before a fence: blanks, and the marks of the quotes and lists around it. */
const LINE_START = /(?:^|\n)[ \t>]*(?:[-*+] +|\d+[.)] +)*$/;

/**
 * Cuts a text at its code. A run of backticks is closed only by a run of the same length; three or
 * more at the start of a line make a block, all others a span, which never crosses a blank line.
 */
export function codePieces(text: string): TextPiece[] {
  const pieces: TextPiece[] = [];
  let end = 0;
  for (const { start, length, closedAt } of backtickRuns(text)) {
    if (start < end || closedAt === undefined) {
      continue;
    }
    const kind =
      length >= 3 && LINE_START.test(text.slice(Math.max(0, start - 80), start)) ? 'fence' : 'span';
    const code = text.slice(start, closedAt + length);
    if (kind === 'span' && /\n[^\S\n]*\n/.test(code)) {
      continue;
    }
    if (start > end) {
      pieces.push({ kind: 'text', text: text.slice(end, start) });
    }
    pieces.push({ kind, text: code });
    end = closedAt + length;
  }
  if (end < text.length) {
    pieces.push({ kind: 'text', text: text.slice(end) });
  }
  return pieces;
}

/** Every run of backticks with the start of the next run of the same length. */
function backtickRuns(text: string): { start: number; length: number; closedAt?: number }[] {
  const nextByLength = new Map<number, number>();
  return [...text.matchAll(/`+/g)]
    .reverse()
    .map(({ index, 0: run }) => {
      // After a backslash the first one is only a character; within code the backslash is.
      const escaped = Number(isEscaped(text, index));
      const length = run.length - escaped;
      const closedAt = nextByLength.get(length);
      nextByLength.set(run.length, index);
      return { start: index + escaped, length, closedAt };
    })
    .reverse();
}

/** What a piece of code says, without its delimiters and the language word. */
export function codeText({ kind, text }: TextPiece): string {
  const fence = /^`+/.exec(text)?.[0].length ?? 0;
  const inner = text.slice(fence, -fence);
  if (kind === 'fence') {
    return inner.replace(/^[^\n]*\n/, '').replace(/\n[ \t>]*$/, '');
  }
  return /^ .*[^ ].* $/s.test(inner) ? inner.slice(1, -1) : inner;
}
