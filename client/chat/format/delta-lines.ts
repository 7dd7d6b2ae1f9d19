import { DeltaInsert, DeltaOperation } from '@common/messages/delta';

type Attributes = NonNullable<DeltaOperation['attributes']>;

/** A piece of a line, with its own formats. */
export interface LinePiece {
  readonly insert: string | DeltaInsert;
  readonly attributes: Attributes;
}

/** A line; its attributes are those of the newline that ends it. */
export interface DeltaLine {
  readonly pieces: readonly LinePiece[];
  readonly attributes: Attributes;
}

export function linesOf(operations: readonly DeltaOperation[]): DeltaLine[] {
  const lines: DeltaLine[] = [];
  let pieces: LinePiece[] = [];
  for (const { insert = '', attributes } of operations) {
    const formats = attributes ?? {};
    const [first = '', ...others] = typeof insert === 'string' ? insert.split('\n') : [insert];
    pieces.push({ insert: first, attributes: formats });
    for (const next of others) {
      lines.push({ pieces, attributes: formats });
      pieces = [{ insert: next, attributes: formats }];
    }
  }
  // Text after the last newline exists only where a text was cut off.
  return pieces.some(({ insert }) => insert) ? [...lines, { pieces, attributes: {} }] : lines;
}
