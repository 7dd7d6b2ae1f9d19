import { Editor } from '@tiptap/core';

import { partSelectedLines } from './lines';
import { SelectedTable, selectedTable } from './tables';

export type TextFormat = 'bold' | 'italic' | 'underline' | 'strike' | 'code';
export type BlockFormat = 'codeBlock' | 'blockquote' | 'bulletList' | 'orderedList';
export type Format = TextFormat | BlockFormat;

/** What holds where the caret is. */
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

export function toggleFormat(editor: Editor, format: Format): void {
  const chain = editor.chain().focus();
  switch (format) {
    case 'codeBlock':
      chain.toggleCodeBlock().run();
      return;
    case 'blockquote':
      chain.toggleBlockquote().run();
      return;
    case 'bulletList':
    case 'orderedList':
      if (!editor.isActive(format)) {
        chain
          .command(({ tr }) => {
            partSelectedLines(tr);
            return true;
          })
          .run();
      }
      editor.chain().focus().toggleList(format, 'listItem').run();
      return;
    default:
      chain.toggleMark(SCHEMA_NAMES[format]).run();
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
