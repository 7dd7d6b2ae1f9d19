import { AllSelection, TextSelection, Transaction } from '@tiptap/pm/state';

/**
 * Lines parted by Shift+Enter stand in one block. Gives those that the selection touches blocks of
 * their own, so that a list begins and ends with them and has an item for each.
 */
export function partSelectedLines(tr: Transaction): void {
  const { selection } = tr;
  const { from, to } = selection;
  const breaks: number[] = [];
  tr.doc.nodesBetween(from, to, (block, start) => {
    if (!block.isTextblock) {
      return true;
    }
    const positions: number[] = [];
    block.forEach(({ type }, offset) => {
      if (type.name === 'hardBreak') {
        positions.push(start + 1 + offset);
      }
    });
    const last = positions.findLast((position) => position < from) ?? from;
    const next = positions.find((position) => position >= to) ?? to;
    breaks.push(...positions.filter((position) => position >= last && position <= next));
    return false;
  });
  for (const position of breaks.toReversed()) {
    splitAtBreak(tr, position);
  }
  if (!(selection instanceof AllSelection)) {
    // Without this correction a selection that ends with a line would reach into the next one.
    const moved = (end: number) => end + breaks.filter((position) => position < end).length;
    tr.setSelection(TextSelection.create(tr.doc, moved(selection.anchor), moved(selection.head)));
  }
}

/** Puts what follows a line break into a block of its own. */
export function splitAtBreak(tr: Transaction, position: number): void {
  tr.delete(position, position + 1).split(position);
}

/** Joins selected lines that have become code into one block. */
export function joinCode(tr: Transaction): void {
  const range = tr.selection.$from.blockRange(tr.selection.$to);
  let boundary = range?.end ?? 0;
  for (let index = (range?.endIndex ?? 0) - 1; range && index > range.startIndex; index--) {
    const [before, after] = [range.parent.child(index - 1), range.parent.child(index)];
    boundary -= after.nodeSize;
    if (before.type.spec.code && after.type.spec.code) {
      tr.insert(boundary - 1, tr.doc.type.schema.text('\n')).join(boundary + 1);
    }
  }
}
