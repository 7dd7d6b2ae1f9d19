import { Extensions } from '@tiptap/core';
import { TableKit } from '@tiptap/extension-table';
import { StarterKit } from '@tiptap/starter-kit';

import { ReaderContext } from '../message-format.types';
import { HalvioEmoji } from './emoji-node';
import { HalvioLink } from './link-node';
import { HalvioAutoLinkify } from './linkify';
import { ChannelMention, GroupMention, Mention } from './mention-nodes';
import { TableAlignmentSync } from './table-alignment-sync';
import { MessageTableCell, MessageTableHeader, TextInCells } from './table-cells';
import { HalvioUnderline } from './underline-mark';

/** Markers, quote bars and first columns stand on the side where their text begins. */
const ownDirection = { HTMLAttributes: { dir: 'auto' } };

/**
 * The document that a message is written in. Each editor gets extensions of its own: two composers on a page share
 * nothing. `context` gives the current names and pictures of what the text mentions.
 */
export function messageDocument(context: () => ReaderContext = () => ({ usersMap: new Map() })): Extensions {
  return [
    StarterKit.configure({
      // Links and underlines have nodes of our own: those of the kit would take over "a" and "u" elements.
      link: false,
      underline: false,
      bulletList: ownDirection,
      orderedList: ownDirection,
      blockquote: ownDirection,
      // Shift+Enter leads out of lists and headings; after other blocks the editor keeps an empty line to go
      // on in.
      trailingNode: { notAfter: ['bulletList', 'orderedList', 'heading'] },
    }),
    TableKit.configure({
      table: { resizable: false, ...ownDirection },
      tableCell: false,
      tableHeader: false,
    }),
    MessageTableCell,
    MessageTableHeader,
    TextInCells,
    TableAlignmentSync,
    ...[Mention, GroupMention, ChannelMention].map((mention) => mention.configure({ context })),
    HalvioEmoji.configure({ imageUrlOf: (name) => context().emojiLookup?.(name)?.imageUrl }),
    HalvioLink,
    HalvioUnderline,
    HalvioAutoLinkify,
  ];
}
