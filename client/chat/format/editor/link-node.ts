/*
 * Defines the editor's link node, an inline atom that keeps its address and text as attributes.
 * Anchors are parsed into these attributes and rendered from them again. A plugin reports a click
 * on the node as a bubbling DOM event, so that a listener further up can act on it.
 */
import { Node, mergeAttributes } from '@tiptap/core';
import { Plugin, PluginKey } from '@tiptap/pm/state';

import { isSafeAddress } from '@common/messages/html';

export interface LinkAttributes {
  readonly url: string;
  readonly displayText: string;
}

/** The link in the editor that was clicked, as the composer is told. */
export interface LinkClickDetail extends LinkAttributes {
  /**
   * Position right before the node, valid for the document as it was at the click.
   */
  readonly pos: number;
  readonly target: HTMLElement;
}

export const LINK_CLICK = 'halvio-link-click';

/** A link is edited as a whole, in its dialog. */
export const HalvioLink = Node.create({
  name: 'halvioLink',
  group: 'inline',
  inline: true,
  atom: true,
  selectable: false,

  // Not rendered automatically, since renderHTML writes both values under names of its own.
  addAttributes() {
    return {
      url: { default: null, rendered: false },
      displayText: { default: null, rendered: false },
    };
  },

  parseHTML() {
    return [
      {
        tag: 'a[href]',
        getAttrs: (element) => {
          const url = element.getAttribute('href') || element.dataset['url'] || '';
          const text = element.textContent.replace(/\s+/g, ' ').trim();
          // An anchor without text, such as one around a picture, falls back to the stored text
          // and then to the address.
          const displayText = text || element.dataset['displayText'] || url;
          // With false this rule doesn't match, and the anchor's content is parsed as if there
          // were no link node.
          return isSafeAddress(url) ? { url, displayText } : false;
        },
      },
    ];
  },

  renderHTML({ node, HTMLAttributes }) {
    const { url, displayText } = node.attrs as LinkAttributes;
    const attributes = {
      class: 'halvio-quill-link',
      href: url,
      target: '_blank',
      rel: 'noopener noreferrer',
      'data-url': url,
      'data-display-text': displayText,
      contenteditable: 'false',
    };
    return ['a', mergeAttributes(attributes, HTMLAttributes), displayText || url];
  },

  renderText: ({ node }) => node.attrs['displayText'] || node.attrs['url'],

  addProseMirrorPlugins() {
    return [
      new Plugin({
        key: new PluginKey('halvioLinkClick'),
        props: {
          handleClickOn: (view, _pos, node, nodePos, event) => {
            // The handler is also called for other nodes around the click; false leaves those to
            // other handlers.
            if (node.type !== this.type) {
              return false;
            }
            event.preventDefault();
            event.stopPropagation();
            const { url, displayText } = node.attrs as LinkAttributes;
            const target = view.nodeDOM(nodePos) as HTMLElement;
            const detail: LinkClickDetail = { url, displayText: displayText || url, pos: nodePos, target };
            target.dispatchEvent(new CustomEvent(LINK_CLICK, { bubbles: true, detail }));
            return true;
          },
        },
      }),
    ];
  },
});
