import { Editor, Extension } from '@tiptap/core';
import { closeHistory } from '@tiptap/pm/history';
import { Node } from '@tiptap/pm/model';
import { EditorState, Plugin, PluginKey, TextSelection } from '@tiptap/pm/state';

import { UrlUtils } from '@client/core/utils/web/url-utils';
import { withoutEnd } from '@common/messages/addresses';

/** Stands in a block's text for every node that isn't text. */
const NOT_TEXT = '\uFFFC';
const OWN_TRANSACTION = 'halvioAutoLinkify';

const WORD = /[^\s"<>{}\uFFFC]+/g;
const OPENING = /^["'([{]+/;
const TOP_LEVEL = 'com|org|net|io|gov|edu|co|us|ca|uk|de|fr|jp|au|space';
const ADDRESS = new RegExp(`^(?:https?://\\S+|www\\.\\S+|[\\w.~%-]+\\.(?:${TOP_LEVEL})(?:[/?#]\\S*)?)$`, 'i');
const SHORTEST = 4;

interface Address {
  readonly from: number;
  readonly to: number;
  readonly text: string;
}

/** Strips the punctuation around an address. */
const withoutEdges = (text: string) => withoutEnd(text.replace(OPENING, ''));

/** The text of a block, as long as its content. What stands in code has no addresses. */
function textOf(block: Node): string {
  const pieces: string[] = [];
  block.forEach(({ text, nodeSize, marks }) =>
    pieces.push(text && !marks.some(({ type }) => type.name === 'code') ? text : NOT_TEXT.repeat(nodeSize)),
  );
  return pieces.join('');
}

/** Bare addresses in a text block, by their positions in the document. */
function addressesIn(block: Node, blockStart: number, end = block.content.size): Address[] {
  if (!block.isTextblock || block.type.spec.code) {
    return [];
  }
  const text = textOf(block).slice(0, end);
  return [...text.matchAll(WORD)].flatMap(({ 0: word, index }) => {
    const address = withoutEdges(word);
    const from = blockStart + index + word.indexOf(address);
    return address.length >= SHORTEST && ADDRESS.test(address)
      ? [{ from, to: from + address.length, text: address }]
      : [];
  });
}

const linkTo = ({ type }: Node, text: string) =>
  type.schema.nodes['halvioLink']?.create({ url: UrlUtils.normalizeUrl(text), displayText: text }) ?? [];

/**
 * The content of a block with links in place of its addresses. One step for each address would take minutes in a
 * long log.
 */
function withLinks(block: Node, addresses: readonly Address[]): Node[] {
  const left = [...addresses].reverse();
  const content: Node[] = [];
  let done = 0;
  block.forEach((child, start) => {
    const end = start + child.nodeSize;
    for (let next = left.at(-1); next && next.from < end; next = left.at(-1)) {
      // A part in another format is another child of the block, so an address can have begun in an earlier one.
      if (next.from >= start) {
        content.push(...cut(child, done - start, next.from - start), ...[linkTo(block, next.text)].flat());
      }
      done = next.to;
      if (next.to > end) {
        return;
      }
      left.pop();
    }
    content.push(...cut(child, done - start, child.nodeSize));
  });
  return content;
}

function cut(child: Node, from: number, to: number): Node[] {
  const start = Math.max(from, 0);
  return start >= to ? [] : [child.isText ? child.cut(start, to) : child];
}

/** The address that typing a blank, or Enter, has just finished. */
function finishedAddress({ selection, doc }: EditorState): Address | undefined {
  if (!(selection instanceof TextSelection) || !selection.empty) {
    return undefined;
  }
  const { $from } = selection;
  const offset = $from.parentOffset;
  if (offset === 0) {
    const index = $from.index(-1);
    const previous = index > 0 ? $from.node(-1).child(index - 1) : undefined;
    return previous && lastWord(previous, $from.before() - previous.nodeSize + 1, previous.content.size);
  }
  const before = doc.textBetween($from.pos - 1, $from.pos, NOT_TEXT, NOT_TEXT);
  return offset >= 2 && /[\s\uFFFC]/.test(before) ? lastWord($from.parent, $from.start(), offset) : undefined;
}

/** The last address of a block, if only closing punctuation and blanks follow it. */
function lastWord(block: Node, blockStart: number, end: number): Address | undefined {
  const last = addressesIn(block, blockStart, end).at(-1);
  const rest = last && block.textBetween(last.to - blockStart, end, NOT_TEXT, NOT_TEXT);
  return rest === undefined || withoutEdges(rest) ? undefined : last;
}

/** Turns an address into a link as soon as it is written. */
export const HalvioAutoLinkify = Extension.create({
  name: OWN_TRANSACTION,

  addProseMirrorPlugins() {
    return [
      new Plugin({
        key: new PluginKey(OWN_TRANSACTION),
        appendTransaction: (transactions, _before, state) => {
          const isEdit = transactions.some(({ docChanged }) => docChanged);
          // After an undo the address stays plain text.
          if (
            !isEdit ||
            transactions.some((one) => one.getMeta(OWN_TRANSACTION) || one.getMeta('history$'))
          ) {
            return null;
          }
          const address = finishedAddress(state);
          return address
            ? closeHistory(state.tr)
                .replaceWith(address.from, address.to, linkTo(state.doc, address.text))
                .setMeta(OWN_TRANSACTION, true)
            : null;
        },
      }),
    ];
  },
});

/** Links every address that is still plain text, before a message is sent. */
export function linkifyDocument(editor: Editor): void {
  const { tr, doc } = editor.state;
  doc.descendants((block, position) => {
    const addresses = addressesIn(block, 0);
    if (addresses.length > 0) {
      const start = tr.mapping.map(position + 1);
      tr.replaceWith(start, start + block.content.size, withLinks(block, addresses));
    }
  });
  if (tr.docChanged) {
    editor.view.dispatch(tr.setMeta(OWN_TRANSACTION, true));
  }
}
