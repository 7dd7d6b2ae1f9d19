import { piecesOf } from '@common/messages/pieces';

/** Characters that can't be seen: a text of nothing else is empty. */
const INVISIBLE = /[\s\u200B-\u200D\uFE0F\uFEFF]/g;

function parsed(html: string): HTMLElement {
  return new DOMParser().parseFromString(html, 'text/html').body;
}

/**
 * Removes data attributes, which only the composer reads: the sanitizer would take them out one by one, with
 * a warning each. Text that looks like an attribute stays.
 */
export function withoutData(html: string): string {
  return html.replace(/<\w(?:"[^"]*"|[^">])*>/g, (tag) => tag.replace(/ data-[\w-]+="[^"]*"/g, ''));
}

const UNKNOWN_TAG =
  /<(?!\/?(?:p|br|strong|em|u|s|code|pre|ul|ol|li|blockquote|span)>|(?:ul|ol|blockquote) dir="auto">|span class="[\w -]*"(?: role="button" tabindex="0")?>)/;

/**
 * Whether the sanitizer would leave this as it is: these tags can do no harm without other attributes. It would parse
 * a page of its own for each text, and most texts have no other tags.
 */
export const isPlainMarkup = (html: string) => !UNKNOWN_TAG.test(html);

/** Puts elements in place of what matches in the text that people read: tags and entities are no text. */
function withElements(html: string, pattern: RegExp, elementsOf: (match: string) => HTMLElement[]): string {
  const body = parsed(html);
  const walker = document.createTreeWalker(body, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode()) {
    texts.push(walker.currentNode as Text);
  }
  for (const text of texts) {
    // Every second piece is a match.
    const pieces = text.data.split(pattern);
    if (pieces.length > 1) {
      text.replaceWith(
        ...pieces.flatMap<Element | string>((piece, index) => (index % 2 ? elementsOf(piece) : piece)),
      );
    }
  }
  return body.innerHTML;
}

/** Marks the terms wherever they can be read. */
export function withHighlights(html: string, terms: readonly string[]): string {
  const escaped = terms.filter(Boolean).map((term) => term.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'));
  return escaped.length
    ? withElements(html, new RegExp(`(${escaped.join('|')})`, 'gi'), (textContent) => [
        spanWith({ className: 'highlight', textContent }),
      ])
    : html;
}

const spanWith = (properties: Partial<HTMLElement>) =>
  Object.assign(document.createElement('span'), properties);

const LONG_WORD = /(?<!\S)(\S{1001,})/;
const PART = 1000;

/**
 * Browsers need many seconds to break a very long word into lines, in Hindi or N'Ko for instance. In parts it looks the
 * same at once.
 */
export const withPartedWords = (html: string): string =>
  LONG_WORD.test(html)
    ? withElements(html, LONG_WORD, (word) =>
        piecesOf(word, PART).map((textContent) => spanWith({ textContent })),
      )
    : html;

/** Whether a message holds only emoji, which are then shown large. */
export function onlyIncludesEmoji(html: string): boolean {
  if (!html.includes('qv-ql-emoji')) {
    return false;
  }
  const body = parsed(html);
  body.querySelectorAll('.qv-ql-emoji').forEach((emoji) => emoji.remove());
  return !body.textContent.replace(INVISIBLE, '');
}
