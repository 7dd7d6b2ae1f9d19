import { Editor, JSONContent, Range } from '@tiptap/core';
import { closeHistory } from '@tiptap/pm/history';

import { textOf } from './spell-out';

/** Puts something in that wasn't typed. Undo takes back this alone, not the words before and after. */
export function insertAsStep(editor: Editor, range: Range, content: JSONContent | string): void {
  editor.view.focus();
  editor
    .chain()
    .command(({ tr, commands }) => {
      closeHistory(tr);
      // A block of code holds only text, and any other node would split it: insert what the node reads as.
      if (tr.doc.resolve(range.from).parent.type.spec.code) {
        const text = typeof content === 'string' ? content : textOf(editor.schema.nodeFromJSON(content));
        return !!tr.insertText(text, range.from, range.to);
      }
      return commands.insertContentAt(range, content);
    })
    .scrollIntoView()
    .run();
  editor.view.dispatch(closeHistory(editor.state.tr));
}
