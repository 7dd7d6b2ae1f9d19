/** A piece of message text: code, which stays as it was written, or anything else. */
export interface TextPiece {
  readonly kind: 'text' | 'span' | 'fence';
  readonly text: string;
}

/** Whether a character is escaped, which is so after an odd number of backslashes. */
function isEscaped(text: string, index: number): boolean {
  let start = index;
  while (text[start - 1] === '\\') {
    start--;
  }
  return (index - start) % 2 === 1;
}

/** What may stand before a fence on its line: blanks, and the marks of surrounding quotes and lists. */
const LINE_START = /(?:^|\n)[ \t>]*(?:[-*+] +|\d+[.)] +)*$/;

/**
 * Splits a text at its code. A run of backticks is closed only by a run of the same length. Three or more at
 * the start of a line begin a block; all others begin a span, which ends at a blank line.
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

/** All runs of backticks, with the start of the next run of the same length. */
function backtickRuns(text: string): { start: number; length: number; closedAt?: number }[] {
  const nextByLength = new Map<number, number>();
  return [...text.matchAll(/`+/g)]
    .reverse()
    .map(({ index, 0: run }) => {
      // After a backslash the first backtick is an ordinary character. That doesn't hold for a closing run,
      // since backslashes in code are ordinary themselves.
      const escaped = Number(isEscaped(text, index));
      const length = run.length - escaped;
      const closedAt = nextByLength.get(length);
      nextByLength.set(run.length, index);
      return { start: index + escaped, length, closedAt };
    })
    .reverse();
}

/** The content of a piece of code, without its delimiters and the language. */
export function codeText({ kind, text }: TextPiece): string {
  const fence = /^`+/.exec(text)?.[0].length ?? 0;
  const inner = text.slice(fence, -fence);
  if (kind === 'fence') {
    return inner.replace(/^[^\n]*\n/, '').replace(/\n[ \t>]*$/, '');
  }
  // One blank on either side only keeps backticks of the code apart from the delimiters.
  return inner.startsWith(' ') && inner.endsWith(' ') && /[^ ]/.test(inner) ? inner.slice(1, -1) : inner;
}
