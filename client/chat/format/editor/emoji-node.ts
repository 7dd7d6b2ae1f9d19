import { Node, mergeAttributes } from '@tiptap/core';

import { customEmojiNameOf } from '@client/ui-kit/emoji/custom-emoji-class';
import {
  emojiByNative,
  emojiBySpriteCell,
  emojiSpriteClass,
  nativeEmojiFor,
  parseEmojiName,
  spriteCellForUnified,
  unifiedOf,
  useNativeEmoji,
} from '@client/ui-kit/emoji/emoji-index';
import { EMOJI } from '@common/messages/tokens';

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

const NAME = new RegExp(`^${EMOJI.source}$`);

/**
 * The name of an emoji in message text. The editor's own elements carry it; for others it is found by how
 * they are drawn.
 */
function colonsOf(element: HTMLElement): string | undefined {
  const { id, value, colons = `:${id}:` } = element.dataset;
  if (id !== undefined || element.dataset['colons']) {
    return colons;
  }
  const drawing = element.firstElementChild;
  const customName = drawing && customEmojiNameOf(drawing);
  if (customName) {
    return `:${customName}:`;
  }
  const [, column, row] = /sx-(\d+) sy-(\d+)/.exec(drawing?.className ?? '') ?? [];
  const drawn = row
    ? emojiBySpriteCell(Number(column), Number(row))
    : emojiByNative(value ?? element.textContent);
  return drawn?.colons;
}

/**
 * Pasted pages may hold elements that look like emoji. What is shown follows from the name alone, not from
 * their other attributes.
 */
function attributesOf(
  element: HTMLElement,
  imageUrlOf: EmojiNodeOptions['imageUrlOf'],
): EmojiAttributes | undefined {
  const colons = colonsOf(element) ?? '';
  if (!NAME.test(colons)) {
    return undefined;
  }
  const { baseId: id, skinTone } = parseEmojiName(colons);
  const value = nativeEmojiFor(id, skinTone);
  return { id, value, colons, imageUrl: value ? null : (imageUrlOf(id) ?? null) };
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
          return attributes ? { ...attributes } : false;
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
