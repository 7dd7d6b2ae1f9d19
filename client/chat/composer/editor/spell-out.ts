import { Node } from '@tiptap/pm/model';
import { Transaction } from '@tiptap/pm/state';

/** What a link, a mention, an emoji or the like reads as. */
export function textOf(node: Node): string {
  return node.text ?? node.type.spec['toText']?.({ node }) ?? '';
}

/**
 * Turns links, mentions and emoji into their text, in every line that the range touches. Code holds nothing
 * but text: whatever becomes code without this loses them.
 */
export function spellOut(tr: Transaction, from: number, to = from): void {
  const found: { readonly node: Node; readonly position: number }[] = [];
  tr.doc.nodesBetween(from, to, (block, start) => {
    if (!block.isTextblock) {
      // The cells of a table never become code.
      return !block.type.spec['tableRole'];
    }
    block.forEach((node, offset) => {
      if (!node.isText && node.type.name !== 'hardBreak') {
        found.push({ node, position: start + 1 + offset });
      }
    });
    return false;
  });
  for (const { node, position } of found.reverse()) {
    tr.replaceWith(position, position + node.nodeSize, tr.doc.type.schema.text(textOf(node)));
  }
}
