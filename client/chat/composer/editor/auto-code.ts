import { Extension } from '@tiptap/core';
import { closeHistory } from '@tiptap/pm/history';
import { Node } from '@tiptap/pm/model';
import { Plugin, PluginKey, TextSelection, Transaction } from '@tiptap/pm/state';

const OWN_TRANSACTION = 'halvioAutoCode';
const UNTOUCHED = [OWN_TRANSACTION, 'history$', 'composition', 'uiEvent'];
/** Runs of backticks close each other when they are equally long. */
const PAIR = /(?<!`)(`+)(?!`)([^`]+)(?<!`)\1(?!`)/g;

/** Text between two backticks becomes code, whichever of the three was written last. */
export const AutoCode = Extension.create({
  name: OWN_TRANSACTION,

  addProseMirrorPlugins() {
    return [
      new Plugin({
        key: new PluginKey(OWN_TRANSACTION),
        appendTransaction: (transactions, _before, { doc, tr, schema, selection }) => {
          const changes = transactions.filter(({ docChanged }) => docChanged);
          // The backticks stay after an undo, in pasted text, and while a word is being composed.
          if (changes.some((change) => UNTOUCHED.some((reason) => change.getMeta(reason) !== undefined))) {
            return null;
          }
          const pair = changedPair(doc, transactions);
          const code = schema.marks['code'];
          if (!pair || !code) {
            return null;
          }
          tr.replaceWith(pair.from, pair.to, schema.text(pair.text, [code.create()]));
          tr.setSelection(TextSelection.create(tr.doc, pair.from + pair.text.length));
          // With the caret between the backticks, the person goes on writing code.
          const isInside = selection.from > pair.from + pair.fence && selection.from < pair.to;
          return closeHistory(isInside ? tr : tr.removeStoredMark(code)).setMeta(OWN_TRANSACTION, true);
        },
      }),
    ];
  },
});

/** The first pair that the transactions have touched. */
function changedPair(doc: Node, transactions: readonly Transaction[]) {
  const changed = changedRange(transactions);
  let found: { from: number; to: number; fence: number; text: string } | undefined;
  if (changed) {
    doc.nodesBetween(changed.from, Math.min(changed.to, doc.content.size), (node, position, parent) => {
      const isCode = parent?.type.spec.code || node.marks.some(({ type }) => type.spec.code);
      if (found || !node.isText || isCode) {
        return !found;
      }
      for (const { index, 0: source, 1: run = '', 2: text = '' } of (node.text ?? '').matchAll(PAIR)) {
        const from = position + index;
        const to = from + source.length;
        if (!found && from < changed.to && to > changed.from) {
          found = { from, to, fence: run.length, text };
        }
      }
      return false;
    });
  }
  return found;
}

/** The range from the first to the last change, by the positions after all of them. */
function changedRange(transactions: readonly Transaction[]): { from: number; to: number } | undefined {
  let range: { from: number; to: number } | undefined;
  for (const { mapping } of transactions) {
    for (const map of mapping.maps) {
      range = range && { from: map.map(range.from, -1), to: map.map(range.to, 1) };
      map.forEach((_oldStart, _oldEnd, from, to) => {
        range = { from: Math.min(range?.from ?? from, from), to: Math.max(range?.to ?? to, to) };
      });
    }
  }
  return range;
}
