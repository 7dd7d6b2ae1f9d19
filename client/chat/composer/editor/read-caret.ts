import { TextSelection } from '@tiptap/pm/state';
import { EditorView } from '@tiptap/pm/view';

/**
 * Takes over at once where a click has put the caret. By itself the editor does so a moment later, and no longer when
 * the menu that the click opens has the focus by then.
 */
export function readCaret(view: EditorView): void {
  const { anchorNode, anchorOffset, focusNode, focusOffset } = view.dom.ownerDocument.getSelection() ?? {};
  const { doc, selection, tr } = view.state;
  if (
    anchorNode &&
    focusNode &&
    view.dom.contains(anchorNode) &&
    view.dom.contains(focusNode) &&
    selection instanceof TextSelection
  ) {
    const read = TextSelection.between(
      doc.resolve(view.posAtDOM(anchorNode, anchorOffset ?? 0)),
      doc.resolve(view.posAtDOM(focusNode, focusOffset ?? 0)),
    );
    if (!read.eq(selection)) {
      view.dispatch(tr.setSelection(read));
    }
  }
}
