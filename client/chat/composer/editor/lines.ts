import { Transaction } from '@tiptap/pm/state';

/**
 * Lines parted by Shift+Enter stand in one block. Gives those that the selection touches blocks of
 * their own, so that a list or code begins and ends with them.
 */
export function partSelectedLines(tr: Transaction): boolean {
  const { $from, $to } = tr.selection;
  const { parent } = $from;
  if (!parent.isTextblock || parent.type.spec.code || !$from.sameParent($to)) {
    return false;
  }
  const breaks: number[] = [];
  parent.forEach(({ type }, offset) => {
    if (type.name === 'hardBreak') {
      breaks.push(offset);
    }
  });
  const before = breaks.findLast((offset) => offset < $from.parentOffset);
  const after = breaks.find((offset) => offset >= $to.parentOffset);
  const inside = breaks.filter((offset) => offset >= $from.parentOffset && offset < $to.parentOffset);
  const start = $from.start();
  const parted = [after, ...inside.reverse(), before].filter((offset) => offset !== undefined);
  for (const offset of parted) {
    splitAtBreak(tr, start + offset);
  }
  return parted.length > 0;
}

/** Puts what follows a line break into a block of its own. */
export function splitAtBreak(tr: Transaction, position: number): void {
  tr.delete(position, position + 1).split(position);
}
