import type { Editor } from '@tiptap/core';
import { cellAround, deleteCellSelection } from '@tiptap/pm/tables';

import type { TableCommand } from '@client/ui-kit/context-menu/table-context-items.component';

import { serializeEditorToMarkdown } from '../../format/editor/markdown-writer';
import { MessageFormatConverter } from '../../format/message-format-converter';
import { messageEditor, typeInto } from '../../format/testing/message-editor';
import { applyTableCommand, containsTable, insertTable, selectedTable } from './tables';

const TABLE =
  '<table><tr><th>a</th><th>b</th></tr><tr><td>1</td><td>2</td></tr><tr><td>3</td><td>4</td></tr></table>';

/** An editor with the caret in the cell that has this text. */
function editorAt(text: string): Editor {
  const editor = messageEditor(TABLE);
  editor.state.doc.descendants((node, position) => {
    if (node.text === text) {
      editor.commands.setTextSelection(position);
    }
  });
  return editor;
}

/** The texts of all cells; headers in brackets. */
const cellsOf = (editor: Editor) =>
  [...editor.view.dom.querySelectorAll('tr')].map((row) =>
    [...row.cells]
      .map((cell) => (cell.tagName === 'TH' ? `[${cell.textContent}]` : cell.textContent))
      .join(' '),
  );

it.each<[TableCommand, string, string[]]>([
  ['AddRowAbove', 'b', ['[] []', 'a b', '1 2', '3 4']],
  ['AddRowAbove', '3', ['[a] [b]', '1 2', ' ', '3 4']],
  ['AddRowBelow', '1', ['[a] [b]', '1 2', ' ', '3 4']],
  ['AddColumnLeft', '2', ['[a] [] [b]', '1  2', '3  4']],
  ['AddColumnRight', '2', ['[a] [b] []', '1 2 ', '3 4 ']],
  ['DeleteRow', '1', ['[a] [b]', '3 4']],
  ['DeleteColumn', '1', ['[b]', '2', '4']],
  ['DeleteTable', '1', []],
])('%s at "%s"', (command, text, cells) => {
  const editor = editorAt(text);
  applyTableCommand(editor, command);
  expect(cellsOf(editor)).toEqual(cells);
});

it('aligns the whole column, which the message keeps', () => {
  const editor = editorAt('4');
  applyTableCommand(editor, 'AlignColumnRight');
  expect(selectedTable(editor)).toEqual({ columnAlignment: 'right' });
  expect(serializeEditorToMarkdown(editor)).toMatch(/\| *-+ *\| *-+: *\|/);
  applyTableCommand(editor, 'AlignColumnLeft');
  expect(selectedTable(editor)).toEqual({ columnAlignment: null });
});

it('puts a table in at the caret, but none into a table or a block of code', () => {
  const editor = messageEditor('<p>Plan</p>');
  expect(containsTable(editor.state.doc)).toBe(false);
  editor.commands.setTextSelection(5);
  insertTable(editor);
  insertTable(editor);
  expect(cellsOf(editor)).toEqual(['[] [] []', '  ', '  ']);
  expect(containsTable(editor.state.doc)).toBe(true);

  const code = messageEditor('<pre><code>a</code></pre>');
  insertTable(code);
  expect(containsTable(code.state.doc)).toBe(false);
});

it('keeps a table in a quote or a list readable', () => {
  for (const around of ['<blockquote><p>a</p></blockquote>', '<ul><li><p>a</p></li></ul>']) {
    const editor = messageEditor(around);
    editor.commands.setTextSelection(editor.state.doc.content.size - 2);
    insertTable(editor);
    typeInto(editor, 'head');
    const again = messageEditor('');
    const markdown = serializeEditorToMarkdown(editor);
    again.commands.setContent(MessageFormatConverter.toEditorHtml(markdown, { usersMap: new Map() }));
    expect(cellsOf(again), markdown).toEqual(['[head] [] []', '  ', '  ']);
  }
});

it('takes back one command at a time, however quickly they came', () => {
  const editor = editorAt('1');
  applyTableCommand(editor, 'AddRowBelow');
  applyTableCommand(editor, 'AddColumnLeft');
  editor.commands.undo();
  expect(cellsOf(editor)).toEqual(['[a] [b]', '1 2', ' ', '3 4']);
  editor.commands.undo();
  expect(cellsOf(editor)).toEqual(['[a] [b]', '1 2', '3 4']);
  editor.commands.redo();
  expect(cellsOf(editor)).toHaveLength(4);
});

it('selects deleted cells again when undo brings them back', () => {
  const editor = editorAt('1');
  editor.commands.setCellSelection({ anchorCell: cellAround(editor.state.selection.$from)?.pos ?? 0 });
  const { selection } = editor.state;
  deleteCellSelection(editor.state, editor.view.dispatch);
  expect(cellsOf(editor)).toEqual(['[a] [b]', ' 2', '3 4']);
  editor.commands.undo();
  expect(editor.state.selection.eq(selection)).toBe(true);
});
