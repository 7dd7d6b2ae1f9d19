import { Node, mergeAttributes } from '@tiptap/core';

import {
  emojiByNative,
  emojiBySpriteCell,
  emojiSpriteClass,
  spriteCellForUnified,
  unifiedOf,
  useNativeEmoji,
} from '@client/ui-kit/emoji/emoji-index';

export interface EmojiAttributes {
  readonly id: string | null;
  /** The system's own text; empty for an emoji of the org. */
  readonly value: string | null;
  readonly colons: string | null;
  readonly imageUrl: string | null;
}

export interface EmojiNodeOptions {
  /** Finds the picture of an org's own emoji by its name. */
  imageUrlOf: (name: string) => string | undefined;
}

function attributesOf(element: HTMLElement, imageUrlOf: EmojiNodeOptions['imageUrlOf']): EmojiAttributes {
  const { id = null, value, colons = null, imageUrl = null } = element.dataset;
  const customClass = element.querySelector('[class*="qv-ql-emoji-custom-"]')?.className;
  const customName = /qv-ql-emoji-custom-(\S+)/.exec(customClass ?? '')?.[1];
  if (customName) {
    const name = id ?? customName;
    return { id: name, value: null, colons, imageUrl: imageUrl ?? imageUrlOf(name) ?? null };
  }
  const [, column, row] = /sx-(\d+) sy-(\d+)/.exec(element.querySelector('span')?.className ?? '') ?? [];
  const drawn = row ? emojiBySpriteCell(Number(column), Number(row)) : null;
  const native = value ?? element.querySelector('.qv-ql-emoji-native')?.textContent ?? drawn?.native ?? null;
  const known = drawn ?? (native ? emojiByNative(native) : null);
  return { id: id ?? known?.id ?? null, value: native, colons: colons ?? known?.colons ?? null, imageUrl };
}

/** An emoji by its name, whatever it is drawn with. */
export const HalvioEmoji = Node.create<EmojiNodeOptions>({
  name: 'halvioEmoji',
  group: 'inline',
  inline: true,
  atom: true,
  selectable: false,

  addOptions: () => ({ imageUrlOf: () => undefined }),

  addAttributes() {
    const hidden = { default: null, rendered: false };
    return { id: hidden, value: hidden, colons: hidden, imageUrl: hidden };
  },

  parseHTML() {
    return [
      {
        tag: 'span.qv-quill-emoji',
        getAttrs: (element) => {
          const attributes = attributesOf(element, this.options.imageUrlOf);
          return attributes.id || attributes.colons ? { ...attributes } : false;
        },
      },
    ];
  },

  renderHTML({ node, HTMLAttributes }) {
    const { id, value, colons, imageUrl } = node.attrs as EmojiAttributes;
    const name = colons ?? `:${id}:`;
    const outer = mergeAttributes(HTMLAttributes, {
      class: 'qv-ql-emoji qv-quill-emoji',
      'data-denotation-char': ':',
      'data-id': id,
      'data-value': value,
      'data-colons': colons,
      contenteditable: 'false',
      ...(imageUrl && { 'data-image-url': imageUrl }),
    });
    if (imageUrl) {
      return ['span', outer, ['img', { class: 'qv-ql-emoji-custom', src: imageUrl, alt: `:${id}:` }]];
    }
    if (!value) {
      return ['span', outer, ['span', {}, name]];
    }
    return useNativeEmoji
      ? ['span', outer, ['span', { class: 'qv-ql-emoji-native' }, value]]
      : ['span', outer, ['span', { class: emojiSpriteClass(spriteCellForUnified(unifiedOf(value))) }]];
  },

  renderText: ({ node }) => node.attrs['value'] ?? node.attrs['colons'] ?? `:${node.attrs['id']}:`,
});
