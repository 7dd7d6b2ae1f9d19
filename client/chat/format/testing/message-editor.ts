import { AnyExtension, Editor } from '@tiptap/core';

import { messageDocument } from '../editor/message-document';

/** An editor that ends with its test: the timers of one that is left behind fire when the page is gone. */
export function messageEditor(content: string, ...more: readonly AnyExtension[]): Editor {
  const editor = new Editor({
    element: document.createElement('div'),
    extensions: [...messageDocument(), ...more],
    content,
  });
  onTestFinished(() => editor.destroy());
  return editor;
}

/** Types a text character by character, so that the editor's input rules run. */
export function typeInto(editor: Editor, text: string): void {
  for (const character of text) {
    const { from, to } = editor.state.selection;
    const insert = () => editor.state.tr.insertText(character, from, to);
    if (
      !editor.view.someProp('handleTextInput', (handle) => handle(editor.view, from, to, character, insert))
    ) {
      editor.view.dispatch(insert());
    }
  }
}
