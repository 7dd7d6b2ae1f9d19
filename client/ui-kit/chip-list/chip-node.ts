import { Node } from '@tiptap/core';

import { MentionItemRenderer } from '../mentions/mention-item-renderer';
import type { MentionMatch } from '../mentions/mention-match';
import { CHIP, CHIP_FIELDS } from './chip-document';

const CHIP_CLASS = 'vyn-quill-chip';

/**
 * The node of a chip. Pasted HTML may come from anywhere, so only the id is taken from it; everything else
 * comes from the field's own entries. Unknown chips are dropped.
 */
export function createChipNode(findById: (id: string) => MentionMatch | undefined): Node {
  return Node.create({
    name: CHIP,
    group: 'inline',
    inline: true,
    atom: true,

    addAttributes: () =>
      Object.fromEntries(
        CHIP_FIELDS.map((field) => [
          field,
          {
            default: field === 'id' || field === 'value' ? null : undefined,
            // Without this the editor would take the attribute from pasted HTML.
            parseHTML: () => null,
          },
        ]),
      ),

    parseHTML: () => [
      {
        tag: `div.${CHIP_CLASS}`,
        getAttrs: (element) => {
          const known = findById(element.dataset['id'] ?? '');
          return known ? { ...known } : false;
        },
      },
      { tag: `div.${CHIP_CLASS}`, ignore: true },
    ],

    renderHTML: ({ node }) => ['div', htmlAttributes(node.attrs)],

    addNodeView:
      () =>
      ({ node }) => {
        const chip: MentionMatch = node.attrs;
        const dom = document.createElement('div');
        for (const [name, value] of Object.entries(htmlAttributes(chip))) {
          dom.setAttribute(name, value);
        }
        const hasPicture = chip.avatarColor !== undefined || !!chip.avatarUrl || !!chip.svgIcon;
        const content = MentionItemRenderer.renderMentionItem(chip, hasPicture);
        content.classList.add('halvio-quill-mention-item');
        dom.append(content);
        return { dom };
      },
  });
}

/** `avatarUrl` becomes `data-avatar-url` and so on. */
function htmlAttributes(chip: MentionMatch): Record<string, string> {
  const attributes: Record<string, string> = { class: CHIP_CLASS, contenteditable: 'false' };
  for (const field of CHIP_FIELDS) {
    const name = field.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
    if ((chip[field] ?? null) !== null) {
      attributes[`data-${name}`] = String(chip[field]);
    }
  }
  return attributes;
}
