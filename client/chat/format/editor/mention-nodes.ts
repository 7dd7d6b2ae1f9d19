/*
 * Builds the editor nodes for mentions of people, groups and channels from one factory. All three
 * parse the same elements; a shared function works out the kind and id, and each node accepts only
 * its own kind. Names come from a context that is read during parsing and are stored as the label,
 * which rendering then uses without another lookup.
 */
import { Node, mergeAttributes } from '@tiptap/core';

import { GROUP_PREFIX, isBroadcast } from '@common/messages/mentions';

import { MessageFormatConverter } from '../message-format-converter';
import { ReaderContext } from '../message-format.types';

export interface MentionNodeOptions {
  /**
   * A function, so that each parse sees the names known at that moment.
   */
  readonly context: () => ReaderContext;
}

interface MentionKind {
  readonly name: 'mention' | 'groupMention' | 'channelMention';
  readonly denotation: '@' | '#';
  readonly classes: string;
  /** Stands before the id in HTML, where groups and people share one form. */
  readonly idPrefix?: string;
  /** The current name of somebody or something, as far as it is known. */
  nameOf(id: string, context: ReaderContext): string | undefined;
}

/** Pasted pages may hold elements that look like mentions: only a plain id may get into the message. */
const ID = /^[\w.-]+$/;

/** The editor's own elements have data; those copied from a message only classes, and a link to the channel. */
function mentionedBy(element: HTMLElement): { name: MentionKind['name']; id: string } | undefined {
  const { id, denotationChar } = element.dataset;
  if (id !== undefined) {
    if (denotationChar === '#') {
      return { name: 'channelMention', id };
    }
    // The prefix is cut off here and put back by renderHTML, so a group node holds the bare id,
    // which is also the key for its name.
    return id.startsWith(GROUP_PREFIX)
      ? { name: 'groupMention', id: id.slice(GROUP_PREFIX.length) }
      : { name: 'mention', id };
  }
  if (element.tagName === 'A') {
    // Relative addresses are resolved against the page. A link ending in "#channel-abc" gives the
    // id "abc", but only with the page's own protocol and host; the same ending on another site is
    // no mention.
    const url = URL.parse(element.getAttribute('href') ?? '', document.baseURI);
    const [, channelId] = /^#channel-(.+)$/.exec(url?.hash ?? '') ?? [];
    const isOurs = url?.protocol === location.protocol && url.host === location.host;
    return channelId && isOurs ? { name: 'channelMention', id: channelId } : undefined;
  }
  const named = MessageFormatConverter.parseMentionIdFromClassList(element);
  if (named) {
    return { name: named.kind === 'Group' ? 'groupMention' : 'mention', id: named.id };
  }
  const text = element.textContent.replace(/^@/, '');
  // Without data or a known class, only the broadcast words can be recognized, as their text is
  // also their id.
  return isBroadcast(text) ? { name: 'mention', id: text } : undefined;
}

/** A mention is one character to the editor: it can be deleted, not edited. */
function mentionNode({ name, denotation, classes, idPrefix = '', nameOf }: MentionKind) {
  return Node.create<MentionNodeOptions>({
    name,
    group: 'inline',
    inline: true,
    atom: true,
    selectable: false,

    // With this default no names are known, and labels come from the parsed element.
    addOptions: () => ({ context: () => ({ usersMap: new Map() }) }),

    addAttributes() {
      return {
        id: { default: null, rendered: false },
        label: { default: null, rendered: false },
        denotationChar: { default: denotation, rendered: false },
      };
    },

    parseHTML() {
      return [
        {
          tag: 'span.mention, a.mention-channel[href]',
          getAttrs: (element) => {
            const mentioned = mentionedBy(element);
            // False passes the element on to the other mention nodes, which share this selector.
            if (mentioned?.name !== name || !ID.test(mentioned.id)) {
              return false;
            }
            const { id } = mentioned;
            const text = element.textContent.replace(new RegExp(`^${denotation}`), '');
            // The current name comes first, so a pasted mention with an outdated name is
            // corrected. The element's stored value, its text and finally the id stand in when no
            // name is known.
            return {
              id,
              label: nameOf(id, this.options.context()) || element.dataset['value'] || text || id,
            };
          },
        },
      ];
    },

    // Writes the form that mentionedBy reads through its data attributes, so a copied mention
    // keeps its kind and id.
    renderHTML({ node, HTMLAttributes }) {
      const { id, label } = node.attrs;
      const attributes = {
        class: classes,
        'data-denotation-char': denotation,
        'data-id': idPrefix + id,
        'data-value': label,
        contenteditable: 'false',
      };
      return ['span', mergeAttributes(attributes, HTMLAttributes), `${denotation}${label || id}`];
    },

    renderText: ({ node }) => `${denotation}${node.attrs['label'] || node.attrs['id']}`,
  });
}

export const Mention = mentionNode({
  name: 'mention',
  denotation: '@',
  classes: 'mention',
  // A broadcast has no user entry; its id serves as its name.
  nameOf: (id, { usersMap }) => (isBroadcast(id) ? id : usersMap.get(id)?.displayName),
});

export const GroupMention = mentionNode({
  name: 'groupMention',
  denotation: '@',
  classes: 'mention mention-group',
  idPrefix: GROUP_PREFIX,
  nameOf: (id, { groupNames }) => groupNames?.get(id),
});

export const ChannelMention = mentionNode({
  name: 'channelMention',
  denotation: '#',
  classes: 'mention',
  // The map may be absent and a channel may be unresolved; both give undefined, and the label
  // falls back to the element's own.
  nameOf: (id, { channelResolutions }) => channelResolutions?.get(id)?.name,
});
