import type { Editor } from '@tiptap/core';
import { TextSelection } from '@tiptap/pm/state';

import { messageEditor, typeInto } from '../../format/testing/message-editor';
import { BlockRules } from './block-rules';
import { Format, toggleFormat } from './formats';

const LINE =
  '<p>see <a href="https://x.org/">docs</a> <span class="mention" data-id="u1" data-value="Ann">@Ann</span> ' +
  '<span class="qv-quill-emoji" data-id="tada" data-value="🎉" data-colons=":tada:">🎉</span> <b>now</b></p>';
const WORDS = 'see docs @Ann 🎉 now';

const editorWith = (content: string) => messageEditor(content, BlockRules);

const wordsOf = (editor: Editor) => editor.getText({ blockSeparator: '\n' }).trim();

const press = (editor: Editor, key: string, modifiers: KeyboardEventInit = {}) =>
  editor.view.someProp('handleKeyDown', (handle) =>
    handle(editor.view, new KeyboardEvent('keydown', { key, ...modifiers })),
  );

it.each<[string, (editor: Editor) => void]>([
  ['the button', (editor) => toggleFormat(editor, 'codeBlock')],
  ['the key', (editor) => press(editor, 'c', { ctrlKey: true, altKey: true })],
  ['backticks', (editor) => typeInto(editor, '``` ')],
])('%s makes code of links, mentions and emoji without losing a word', (_, makeCode) => {
  const editor = editorWith(LINE);
  editor.commands.setTextSelection(1);
  makeCode(editor);
  expect(editor.state.doc.firstChild?.type.name).toBe('codeBlock');
  expect(wordsOf(editor)).toBe(WORDS);
  editor.destroy();
});

it('a line keeps its words through every kind of block', () => {
  const editor = editorWith(LINE);
  for (const format of ['codeBlock', 'blockquote', 'bulletList', 'codeBlock', 'orderedList'] as Format[]) {
    for (const time of ['on', 'off']) {
      editor.commands.selectAll();
      toggleFormat(editor, format);
      expect(wordsOf(editor), `${format} ${time}`).toBe(WORDS);
    }
  }
  editor.destroy();
});

it('a cell, which holds no code, keeps its links when somebody asks for some', () => {
  const editor = editorWith(`<table><tr><td>${LINE}</td></tr></table>`);
  const before = editor.state.doc.firstChild?.toJSON();
  editor.commands.setTextSelection(5);
  toggleFormat(editor, 'codeBlock');
  expect(editor.state.doc.firstChild?.toJSON()).toEqual(before);
  editor.destroy();
});

it.each([
  ['lines', '<p>if (a) {</p><p></p><p>}</p>', 'if (a) {\n\n}'],
  ['items', '<ul><li><p>a</p></li><li><p>b</p></li></ul>', 'a\nb'],
])('selected %s become one block of code', (_, lines, code) => {
  const editor = editorWith(lines);
  const end = editor.state.doc.content.size;
  editor.commands.insertContentAt(end, '<p>after</p>');
  editor.view.dispatch(
    editor.state.tr.setSelection(
      TextSelection.between(editor.state.doc.resolve(0), editor.state.doc.resolve(end)),
    ),
  );
  toggleFormat(editor, 'codeBlock');
  expect(editor.state.doc.children.map(({ type, textContent }) => [type.name, textContent])).toEqual([
    ['codeBlock', code],
    ['paragraph', 'after'],
  ]);
  editor.destroy();
});

it.each([
  ['Backspace', 'at its start', 8],
  ['Delete', 'at the end of the code', 6],
])('a line that %s %s joins to a block of code keeps its words', (key, _place, position) => {
  const editor = editorWith(`<pre><code>code </code></pre>${LINE}`);
  editor.commands.setTextSelection(position);
  press(editor, key);
  expect(editor.state.doc.firstChild?.textContent).toBe(`code ${WORDS}`);
  editor.destroy();
});
