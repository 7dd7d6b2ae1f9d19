import { Extension, InputRule } from '@tiptap/core';
import { EditorState, Plugin } from '@tiptap/pm/state';

/** Stars, underscores or tildes with a blank on the inner side. */
const SPACED = /(?:^|\s)(([*_~])\2?)(?:\s(?:(?!\2)[^])*|(?:(?!\2)[^])*\s)\1$/;
/** Names in code. The kit makes bold text of them; people write two stars for that. */
const DUNDER = /(?:^|\s)__[^_]+__$/;
const LETTER = /^[\p{L}\p{N}]/u;

/**
 * Keeps signs that are no emphasis, though the kit takes them for it: "2 * 3 * 4" or "*args, **kwargs" would lose their
 * stars, and "_id and file_name" or "__init__" their underscores.
 */
export const PlainSigns = Extension.create({
  name: 'halvioPlainSigns',
  // Before the rules of the kit.
  priority: 200,

  addInputRules: () =>
    [SPACED, DUNDER].map(
      (find) =>
        new InputRule({
          find,
          undoable: false,
          handler: ({ state: { tr }, range, match: [typed] }) =>
            void tr.insertText(typed.slice(-1), range.from + typed.length - 1, range.to),
        }),
    ),

  addProseMirrorPlugins() {
    const { editor } = this;
    return [
      new Plugin({
        props: {
          handleTextInput: (view, _from, _to, text) => {
            if (!LETTER.test(text) || !isJustClosed(view.state)) {
              return false;
            }
            editor.commands.undoInputRule();
            view.dispatch(view.state.tr.insertText(text));
            return true;
          },
        },
      }),
    ];
  },
});

/** Whether the last key was an underscore that ended a format. When a letter follows, it stands inside a word. */
function isJustClosed(state: EditorState): boolean {
  return state.plugins.some((plugin) => plugin.spec['isInputRules'] && plugin.getState(state)?.text === '_');
}
