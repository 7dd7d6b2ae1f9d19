import { Editor, Extension, InputRule } from '@tiptap/core';
import { NodeType } from '@tiptap/pm/model';
import { EditorState, TextSelection, Transaction } from '@tiptap/pm/state';
import { findWrapping } from '@tiptap/pm/transform';

import { toggleFormat } from './formats';
import { splitAtBreak } from './lines';
import { spellOut } from './spell-out';

/** Three backticks, perhaps with a language, on a line of their own. */
const FENCE = /(?:^|\n)```([a-z]*)$/;

/**
 * Makes lists, quotes and code of what is written at the start of a line. The kit knows the usual marks at the start of
 * a block; these are the others, and all of them after a line break inside a block.
 */
export const BlockRules = Extension.create({
  name: 'halvioBlockRules',
  priority: 200,

  addKeyboardShortcuts() {
    return {
      'Mod-Alt-c': () => toggleFormat(this.editor, 'codeBlock'),
      Backspace: () => joinWithCode(this.editor, 'joinBackward'),
      Delete: () => joinWithCode(this.editor, 'joinForward'),
    };
  },

  addInputRules() {
    const { bulletList, orderedList, blockquote } = this.editor.schema.nodes;
    return [
      new InputRule({
        find: /```([a-z]*)\s$/,
        handler: ({ state, range, match }) =>
          openCodeBlock(state.tr, range.from, range.to, match[1]) ? undefined : null,
      }),
      wrappingRule(/^(\d+)(?:\)| -)\s$/, orderedList),
      wrappingRule(/(?<=\n)(\d+)(?:[.)]| -)\s$/, orderedList),
      wrappingRule(/(?<=\n)[-+*]\s$/, bulletList),
      wrappingRule(/(?<=\n)>\s$/, blockquote),
    ];
  },
});

/** A line that goes on in the block of code beside it becomes code. */
function joinWithCode(editor: Editor, join: 'joinBackward' | 'joinForward'): boolean {
  const { doc, selection } = editor.state;
  const { $from, empty, from } = selection;
  const isBackward = join === 'joinBackward';
  if (!empty || $from.parentOffset !== (isBackward ? 0 : $from.parent.content.size) || !$from.depth) {
    return false;
  }
  const { nodeBefore, nodeAfter } = doc.resolve(isBackward ? $from.before() : $from.after());
  return (
    !!nodeBefore?.type.spec.code &&
    !!nodeAfter?.isTextblock &&
    editor
      .chain()
      .command(({ tr }) => {
        spellOut(tr, isBackward ? from : from + 2);
        return true;
      })
      [join]()
      .run()
  );
}

function wrappingRule(find: RegExp, wrapper: NodeType | undefined): InputRule {
  return new InputRule({
    find,
    handler: ({ state: { tr }, range, match }) => {
      tr.delete(range.from, range.to);
      const $start = tr.doc.resolve(range.from);
      if ($start.nodeBefore?.type.name === 'hardBreak') {
        splitAtBreak(tr, range.from - 1);
      }
      // Where the block isn't allowed, the typed characters stay as text.
      const lineStart = tr.selection.$from.blockRange();
      const start = match[1] ? { start: Number(match[1]) } : null;
      const wrapping = wrapper && lineStart && findWrapping(lineStart, wrapper, start);
      return wrapping ? void tr.wrap(lineStart, wrapping) : null;
    },
  });
}

/** Three backticks on their own turn their block into code; after other text they begin a new one. */
function openCodeBlock(tr: Transaction, from: number, to: number, language = ''): boolean {
  const $from = tr.doc.resolve(from);
  const codeBlock = tr.doc.type.schema.nodes['codeBlock'];
  const index = $from.index(-1);
  if (!codeBlock || !$from.node(-1).canReplaceWith(index, $from.indexAfter(-1), codeBlock)) {
    return false;
  }
  const hasTextBefore = $from.parentOffset > 0;
  const lineStart = $from.nodeBefore?.type.name === 'hardBreak' ? from - 1 : from;
  tr.delete(lineStart, to);
  const block = hasTextBefore ? lineStart + 2 : lineStart;
  if (hasTextBefore) {
    tr.split(lineStart);
  }
  spellOut(tr, block);
  tr.setBlockType(block, block, codeBlock, { language: language || null });
  tr.setSelection(TextSelection.create(tr.doc, block));
  return true;
}

/** Opens a code block when the line that Shift+Enter ends is a fence. */
export function codeBlockFromFence({ selection, tr }: EditorState): Transaction | undefined {
  const { $from, empty } = selection;
  const fence = FENCE.exec($from.parent.textBetween(0, $from.parentOffset, '\n', '\n'));
  if (!empty || !fence || $from.parent.type.spec.code) {
    return undefined;
  }
  const start = $from.pos - fence[0].trimStart().length;
  return openCodeBlock(tr, start, $from.pos, fence[1]) ? tr : undefined;
}
