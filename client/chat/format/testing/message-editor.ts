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
