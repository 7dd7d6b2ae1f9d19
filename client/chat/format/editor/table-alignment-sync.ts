import { Extension } from '@tiptap/core';
import { Node } from '@tiptap/pm/model';
import { Plugin, PluginKey } from '@tiptap/pm/state';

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

export function columnAlignments(table: Node): (string | null)[] {
  const alignments: (string | null)[] = [];
  table.forEach((row) =>
    row.forEach((cell, _offset, column) => {
      alignments[column] ??= cell.attrs['align'] ?? null;
    }),
  );
  return alignments;
}

function misalignedCells(table: Node) {
  const alignments = columnAlignments(table);
  const cells: { cell: Node; position: number; align: string }[] = [];
  table.forEach((row, rowStart) =>
    row.forEach((cell, cellStart, column) => {
      const align = alignments[column];
      if (align && cell.attrs['align'] !== align) {
        cells.push({ cell, position: rowStart + 1 + cellStart, align });
      }
    }),
  );
  return cells;
}
