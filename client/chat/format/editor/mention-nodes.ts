import { Node, mergeAttributes } from '@tiptap/core';

import { GROUP_PREFIX } from '@common/messages/mentions';

interface MentionKind {
  readonly name: string;
  readonly denotation: '@' | '#';
  readonly classes: string;
  /** Put before the id in HTML, where groups and people share one form. */
  readonly idPrefix?: string;
  /** The id of an element of this kind, or nothing for another kind. */
  idOf(element: HTMLElement): string | undefined;
}

const isChannelSpan = (element: HTMLElement) => element.dataset['denotationChar'] === '#';
const isGroupSpan = (element: HTMLElement) => element.dataset['id']?.startsWith(GROUP_PREFIX) ?? false;

/** A mention is one character to the editor: it can be deleted, not edited. */
function mentionNode({ name, denotation, classes, idPrefix = '', idOf }: MentionKind) {
  return Node.create({
    name,
    group: 'inline',
    inline: true,
    atom: true,
    selectable: false,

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
          tag: 'span.mention[data-id], a.mention-channel[href]',
          getAttrs: (element) => {
            const id = idOf(element);
            const text = element.textContent?.replace(new RegExp(`^${denotation}`), '');
            return id ? { id, label: element.dataset['value'] || text || id } : false;
          },
        },
      ];
    },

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
  idOf: (element) => (isChannelSpan(element) || isGroupSpan(element) ? undefined : element.dataset['id']),
});

export const GroupMention = mentionNode({
  name: 'groupMention',
  denotation: '@',
  classes: 'mention mention-group',
  idPrefix: GROUP_PREFIX,
  idOf: (element) => (isGroupSpan(element) ? element.dataset['id']?.slice(GROUP_PREFIX.length) : undefined),
});

export const ChannelMention = mentionNode({
  name: 'channelMention',
  denotation: '#',
  classes: 'mention',
  idOf: (element) =>
    isChannelSpan(element)
      ? element.dataset['id']
      : element.getAttribute('href')?.match(/^#channel-(.+)$/)?.[1],
});
