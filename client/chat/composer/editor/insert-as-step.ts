import { Editor, JSONContent, Range } from '@tiptap/core';
import { closeHistory } from '@tiptap/pm/history';

/** Puts something in that wasn't typed. Undo takes back this alone, not the words before and after. */
export function insertAsStep(editor: Editor, range: Range, content: JSONContent | string): void {
  editor.view.focus();
  editor
    .chain()
    .command(({ tr }) => !!closeHistory(tr))
    .insertContentAt(range, content)
    .scrollIntoView()
    .run();
  editor.view.dispatch(closeHistory(editor.state.tr));
}
