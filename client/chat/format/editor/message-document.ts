import { Extensions } from '@tiptap/core';
import { TableKit } from '@tiptap/extension-table';
import { StarterKit } from '@tiptap/starter-kit';

import { EmojiNodeOptions, HalvioEmoji } from './emoji-node';
import { HalvioLink } from './link-node';
import { HalvioAutoLinkify } from './linkify';
import { ChannelMention, GroupMention, Mention } from './mention-nodes';
import { TableAlignmentSync } from './table-alignment-sync';
import { HalvioUnderline } from './underline-mark';

/**
 * The document that a message is written in. Each editor gets extensions of its own: two composers
 * on a page share nothing.
 */
export function messageDocument(options: Partial<EmojiNodeOptions> = {}): Extensions {
  return [
    StarterKit.configure({
      // These are ours: the kit's own would swallow "a" and "u" elements.
      link: false,
      underline: false,
      // Shift+Enter leads out of these; behind others stands an empty line to go on in.
      trailingNode: { notAfter: ['bulletList', 'orderedList', 'heading'] },
    }),
    TableKit.configure({ table: { resizable: false } }),
    TableAlignmentSync,
    Mention,
    GroupMention,
    ChannelMention,
    HalvioEmoji.configure(options),
    HalvioLink,
    HalvioUnderline,
    HalvioAutoLinkify,
  ];
}
