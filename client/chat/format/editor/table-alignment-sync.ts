import { Extension } from '@tiptap/core';
import { Node } from '@tiptap/pm/model';
import { Plugin, PluginKey } from '@tiptap/pm/state';

import { placedCells } from './placed-cells';

/** Markdown aligns whole columns, so each column takes the alignment of its first aligned cell. */
export const TableAlignmentSync = Extension.create({
  name: 'tableAlignmentSync',

  addProseMirrorPlugins() {
    return [
      new Plugin({
        key: new PluginKey('tableAlignmentSync'),
        appendTransaction: (transactions, _before, { doc, tr }) => {
          if (!transactions.some(({ docChanged }) => docChanged)) {
            return null;
          }
          doc.forEach((table, tableStart) => {
            if (table.type.name !== 'table') {
              return;
            }
            for (const { cell, position, align } of misalignedCells(table)) {
              tr.setNodeMarkup(tableStart + 1 + position, undefined, { ...cell.attrs, align });
            }
          });
          return tr.docChanged ? tr : null;
        },
      }),
    ];
  },
});

/** The first alignment found in each column, from the top. */
export function columnAlignments(table: Node): (string | null)[] {
  const alignments: (string | null)[] = [];
  for (const { cell, column } of placedCells(table)) {
    alignments[column] ??= cell.attrs['align'] ?? null;
  }
  return alignments;
}

function misalignedCells(table: Node) {
  const alignments = columnAlignments(table);
  return placedCells(table).flatMap(({ cell, column, position }) => {
    const align = alignments[column];
    return align && cell.attrs['align'] !== align ? { cell, position, align } : [];
  });
}
