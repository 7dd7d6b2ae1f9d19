import { nativeEmojiFor, parseEmojiName } from '@client/ui-kit/emoji/emoji-index';
import { DeltaOperation, deltaToText, insertsOf, parseDelta } from '@common/messages/delta';
import { hasLink } from '@common/messages/links';
import { CHANNEL_MENTION, MENTION, withoutEscapes } from '@common/messages/mentions';
import { CurrentNames, markdownToText } from '@common/messages/plain-text';
import { EMOJI } from '@common/messages/tokens';
import { MessageBlockType } from '@common/protocol/chat-enums';
import type { ChatMessage } from '@common/protocol/chat-records';

import { deltaToDisplayHtml } from './delta';
import { markdownToDisplayHtml, markdownToEditorHtml } from './markdown-to-html';
import { ReaderContext } from './message-format.types';

/** A text as stored, or the operations of an old one that the caller has parsed. */
type MessageText = string | readonly DeltaOperation[];

/**
 * Elements after which `appendHtml` gets a line of its own. Inside a table, the browser would move it above the table.
 */
const HOLDS_NO_LINE = new Set(['PRE', 'TABLE', 'HR']);

/** More marks on a letter than any script has. Browsers would need seconds to draw thousands of them. */
const STACKED_MARKS = /(?<=\p{M}{16})\p{M}+/gu;

/** Markers, quote bars and first columns stand on the side where their text begins. */
const withDirections = (html: string) => html.replace(/<(?:ul|ol|blockquote|table)\b/g, '$& dir="auto"');

const found = (text: string, token: RegExp) => withoutEscapes(text).search(token) >= 0;

/** Reads message text of both forms: as HTML, as plain text, and for whom it mentions. */
export class MessageFormatConverter {
  static readonly timestampDisplayFormat = "MMM d, y 'at' h:mm:ss a";

  static detectFormat(text: string): 'delta' | 'markdown' {
    return parseDelta(text) ? 'delta' : 'markdown';
  }

  /** `appendHtml` is added to the end of the last line, the "(edited)" mark for instance. */
  static toHtml(text: string, context: ReaderContext, appendHtml = ''): string {
    const operations = parseDelta(text);
    const html = operations ? deltaToDisplayHtml(operations, context) : markdownToDisplayHtml(text, context);
    return this.appendHtmlToContent(withDirections(html).replace(STACKED_MARKS, ''), appendHtml);
  }

  /** HTML for the composer, which writes the same text again when nothing is changed. */
  static toEditorHtml(text: string, context: ReaderContext): string {
    const operations = parseDelta(text);
    return operations
      ? deltaToDisplayHtml(operations, { ...context, forEditor: true })
      : markdownToEditorHtml(text, context);
  }

  static appendHtmlToContent(html: string, fragment: string): string {
    if (!fragment) {
      return html;
    }
    const parse = (source: string) => new DOMParser().parseFromString(source, 'text/html').body;
    const node = parse(fragment).firstChild;
    if (!node) {
      return html;
    }
    const body = parse(html);
    const last = body.lastElementChild;
    if (last && HOLDS_NO_LINE.has(last.tagName)) {
      last.after(node);
    } else {
      (last ?? body).append(node);
    }
    return body.innerHTML;
  }

  /** The first block as plain text; only text blocks have any. */
  static toString(message: Pick<ChatMessage, 'body'>, names: CurrentNames): string {
    const block = message.body[0];
    if (block?.type !== MessageBlockType.Text || !block.text) {
      return '';
    }
    const operations = parseDelta(block.text);
    return operations ? deltaToText(operations) : this.markdownToString(block.text, names);
  }

  static markdownToString(markdown: string, names: CurrentNames): string {
    const text = markdownToText(markdown, names, (id) => {
      const { baseId, skinTone } = parseEmojiName(id);
      return nativeEmojiFor(baseId, skinTone) ?? undefined;
    });
    return text.replace(STACKED_MARKS, '');
  }

  static hasMention(text: MessageText): boolean {
    return typeof text === 'string'
      ? found(text, MENTION) || found(text, CHANNEL_MENTION)
      : insertsOf(text).some(({ mention }) => mention);
  }

  static hasEmoji(text: MessageText): boolean {
    return typeof text === 'string'
      ? found(text, EMOJI)
      : insertsOf(text).some(({ qvQuillEmoji }) => qvQuillEmoji);
  }

  static hasLink(text: MessageText): boolean {
    return typeof text === 'string'
      ? hasLink(withoutEscapes(text))
      : insertsOf(text).some(({ halvioLink }) => halvioLink);
  }

  /**
   * Who or what a mention on the page names. Its classes tell, because the sanitizer removes all other
   * attributes.
   */
  static parseMentionIdFromClassList(element: Element): { kind: 'User' | 'Group'; id: string } | undefined {
    for (const name of element.classList) {
      const [, kind, id] = /^mention-(user|group)-id-(.+)$/.exec(name) ?? [];
      if (id) {
        return { kind: kind === 'user' ? 'User' : 'Group', id };
      }
    }
    return undefined;
  }
}
