import { Editor } from '@tiptap/core';
import { Transaction } from '@tiptap/pm/state';

import { joinCode, partSelectedLines } from './lines';
import { spellOut } from './spell-out';
import { SelectedTable, selectedTable } from './tables';

export type TextFormat = 'bold' | 'italic' | 'underline' | 'strike' | 'code';
export type BlockFormat = 'codeBlock' | 'blockquote' | 'bulletList' | 'orderedList';
export type Format = TextFormat | BlockFormat;

/** The formats that hold at the caret. */
export interface SelectionFormats {
  readonly formats: readonly Format[];
  /** 0 outside headings. */
  readonly headingLevel: number;
  readonly table?: SelectedTable;
}

const SCHEMA_NAMES: Readonly<Record<Format, string>> = {
  bold: 'bold',
  italic: 'italic',
  underline: 'halvioUnderline',
  strike: 'strike',
  code: 'code',
  codeBlock: 'codeBlock',
  blockquote: 'blockquote',
  bulletList: 'bulletList',
  orderedList: 'orderedList',
};

export function selectionFormats(editor: Editor): SelectionFormats {
  return {
    formats: (Object.keys(SCHEMA_NAMES) as Format[]).filter((format) =>
      editor.isActive(SCHEMA_NAMES[format]),
    ),
    headingLevel: editor.isActive('heading') ? Number(editor.getAttributes('heading')['level']) || 1 : 0,
    table: selectedTable(editor),
  };
}

export function toggleFormat(editor: Editor, format: Format): boolean {
  const chain = editor.chain().focus();
  const isActive = editor.isActive(SCHEMA_NAMES[format]);
  /** Changes the text before it gets the format, in the same step for undo. */
  const prepare = (change: (tr: Transaction) => void) =>
    isActive
      ? chain
      : chain.command(({ tr }) => {
          change(tr);
          return true;
        });
  switch (format) {
    case 'codeBlock':
      return prepare((tr) => spellOut(tr, tr.selection.from, tr.selection.to))
        .toggleCodeBlock()
        .command(({ tr }) => {
          joinCode(tr);
          return true;
        })
        .run();
    case 'blockquote':
      return chain.toggleBlockquote().run();
    case 'bulletList':
    case 'orderedList':
      return prepare(partSelectedLines).toggleList(format, 'listItem').run();
    default:
      return chain.toggleMark(SCHEMA_NAMES[format]).run();
  }
}

export function setHeading(editor: Editor, level: number): void {
  const chain = editor.chain().focus();
  if (level === 0) {
    chain.setParagraph().run();
  } else {
    chain.setNode('heading', { level }).run();
  }
}
