import { Editor, Extension } from '@tiptap/core';
import { ResolvedPos } from '@tiptap/pm/model';
import { Plugin, PluginKey } from '@tiptap/pm/state';

import { EventUtils } from '@client/core/utils/event-utils';

import { linkifyDocument } from '../../format/editor/linkify';
import { ControlKey, controlKeyOf } from '../control-key';
import { codeBlockFromFence } from './block-rules';

export interface KeyboardHooks {
  /** Enter starts a line here instead of sending. */
  enterBreaksLine(): boolean;
  submit(): void;
  keyPressed(key: ControlKey): void;
}

/** Enter sends, Shift+Enter goes to the next line; the other keys are told to the screen around. */
export function composerKeyboard(hooks: KeyboardHooks): Extension {
  return Extension.create({
    name: 'halvioKeyboard',
    // Lower than the suggestions, which get each key first, and higher than everything else.
    priority: 1000,

    addProseMirrorPlugins() {
      const { editor } = this;
      return [
        new Plugin({
          key: new PluginKey('halvioKeyboard'),
          props: { handleKeyDown: (_view, event) => handleKey(editor, event, hooks) },
        }),
      ];
    },
  });
}

function handleKey(editor: Editor, event: KeyboardEvent, hooks: KeyboardHooks): boolean {
  if (EventUtils.isComposing(event)) {
    return false;
  }
  const { key, shiftKey } = event;
  if (key === 'Enter') {
    return handleEnter(editor, event, hooks);
  }
  if (['ArrowUp', 'ArrowLeft'].includes(key) && !shiftKey && leaveCodeAtStart(editor)) {
    return true;
  }
  const controlKey = controlKeyOf(event);
  if (controlKey) {
    hooks.keyPressed(controlKey);
  }
  return key === 'ArrowUp' && editor.isEmpty;
}

function handleEnter(editor: Editor, event: KeyboardEvent, hooks: KeyboardHooks): boolean {
  if (event.ctrlKey || event.metaKey || event.altKey) {
    return false;
  }
  if (event.shiftKey) {
    return startLine(editor);
  }
  if (hooks.enterBreaksLine()) {
    return false;
  }
  hooks.submit();
  return true;
}

function startLine(editor: Editor): boolean {
  linkifyDocument(editor);
  const codeBlock = codeBlockFromFence(editor.state);
  if (codeBlock) {
    editor.view.dispatch(codeBlock.scrollIntoView());
    return true;
  }
  switch (surroundingsOf(editor.state.selection.$from)) {
    case 'codeBlock':
      return editor.chain().insertContent('\n').scrollIntoView().run();
    case 'heading':
      return editor.chain().splitBlock().scrollIntoView().run();
    case 'listItem':
      // An empty item can't be parted: it ends the list.
      return editor.commands.first(({ commands }) => [
        () => commands.splitListItem('listItem'),
        () => commands.liftListItem('listItem'),
      ]);
    default:
      return editor.commands.setHardBreak();
  }
}

/** The innermost block around the caret in which Enter does something of its own. */
function surroundingsOf($position: ResolvedPos): string | undefined {
  for (let depth = $position.depth; depth > 0; depth--) {
    const { name } = $position.node(depth).type;
    if (['codeBlock', 'heading', 'listItem', 'blockquote'].includes(name)) {
      return name;
    }
  }
  return undefined;
}

/**
 * Adds a paragraph before a block of code that starts the message: the caret couldn't get there otherwise.
 */
function leaveCodeAtStart(editor: Editor): boolean {
  const { doc, selection } = editor.state;
  return (
    selection.empty &&
    selection.from === 1 &&
    doc.firstChild?.type.name === 'codeBlock' &&
    editor.chain().insertContentAt(0, { type: 'paragraph' }).setTextSelection(1).run()
  );
}
