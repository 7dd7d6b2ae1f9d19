import { Extension, InputRule } from '@tiptap/core';
import { TableCell, TableHeader } from '@tiptap/extension-table';
import { DOMParser as DocumentParser, Fragment, Node, Schema, Slice } from '@tiptap/pm/model';
import { EditorState, Plugin, Selection, Transaction } from '@tiptap/pm/state';
import { CellSelection, isInTable } from '@tiptap/pm/tables';

/** Turns lists, quotes and other blocks into paragraphs with their text. */
function paragraphsOf(content: Fragment, schema: Schema): Node[] {
  const paragraphs: Node[] = [];
  content.descendants((block) => {
    if (block.isTextblock) {
      paragraphs.push(schema.node('paragraph', null, block.content));
    }
    return !block.isTextblock;
  });
  return paragraphs;
}

function readCell(cell: globalThis.Node, schema: Schema): Fragment {
  const paragraphs = paragraphsOf(DocumentParser.fromSchema(schema).parse(cell).content, schema);
  return Fragment.from(paragraphs.length > 0 ? paragraphs : schema.node('paragraph'));
}

/** A table row is written as one line, which has room for text only: anything else would be lost. */
const CONTENT = 'paragraph+';

/** Messages have no widths: columns are as wide as their texts. */
const NO_WIDTH = { colwidth: { default: null, parseHTML: () => null } };

export const MessageTableHeader = TableHeader.extend({
  content: CONTENT,
  addAttributes() {
    return { ...this.parent?.(), ...NO_WIDTH };
  },
  parseHTML: () => [{ tag: 'th', getContent: readCell }],
});

export const MessageTableCell = TableCell.extend({
  content: CONTENT,
  addAttributes() {
    return { ...this.parent?.(), ...NO_WIDTH };
  },
  parseHTML: () => [{ tag: 'td', getContent: readCell }],
});

/** Leads the caret behind its table, where people go on writing after pasting one. */
function leaveTable({ selection: { $head }, tr, schema }: EditorState): Transaction | null {
  const depth = $head.depth - 3;
  if ($head.node(Math.max(depth, 0)).type.spec['tableRole'] !== 'table') {
    return null;
  }
  const end = $head.after(depth);
  if (!$head.doc.resolve(end).nodeAfter) {
    tr.insert(end, schema.node('paragraph'));
  }
  return tr.setSelection(Selection.near(tr.doc.resolve(end)));
}

/** Leads the caret behind cells that were pasted. They are selected, so the next letter would replace them. */
const leaveCells = ({ selection, tr }: EditorState): Transaction | null =>
  selection instanceof CellSelection ? tr.setSelection(Selection.near(selection.$head, -1)) : null;

/** Keeps what can't stand in a cell from tearing its table apart. */
export const TextInCells = Extension.create({
  name: 'textInCells',
  // Runs before the kit's rule that turns three dashes into a horizontal line.
  priority: 200,

  addInputRules() {
    return [
      new InputRule({
        find: /^(?:---|—-|___\s|\*\*\*\s)$/,
        handler: ({ state, range, match: [typed] }) =>
          isInTable(state) ? void state.tr.insertText(typed, range.from, range.to) : null,
      }),
    ];
  },

  addProseMirrorPlugins() {
    return [
      new Plugin({
        appendTransaction: (transactions, before, after) => {
          if (isInTable(before)) {
            // Pasting cells changes the text and the selection at once, which commands don't. Undo does, too, but what it
            // selects is what was selected before.
            return transactions.some((one) => one.docChanged && one.selectionSet && !one.getMeta('history$'))
              ? leaveCells(after)
              : null;
          }
          return transactions.some((transaction) => transaction.getMeta('paste')) ? leaveTable(after) : null;
        },
        props: {
          transformPasted: (slice, { state }) => {
            const { firstChild, childCount } = slice.content;
            const holdsCells = childCount === 1 && firstChild?.type.spec['tableRole'];
            if (!isInTable(state) || holdsCells || firstChild?.isInline) {
              return slice;
            }
            const paragraphs = paragraphsOf(slice.content, state.schema);
            return paragraphs.length > 0 ? new Slice(Fragment.from(paragraphs), 1, 1) : Slice.empty;
          },
        },
      }),
    ];
  },
});
