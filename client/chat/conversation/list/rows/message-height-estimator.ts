import { DOCUMENT, SecurityContext, Service, inject, signal } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';

import { ChatMessage, MessageBlock } from '@client/core/records/chat-records';
import { UsersFacade } from '@client/orgs/users/users.facade';

import { MessageFormatConverter } from '../../../format/message-format-converter';
import { MessageEmoji } from '../../message/text/message-emoji';
import { readableBlocks } from '../../message/text/readable-blocks';
import { isPlainMarkup, withoutData } from '../../message/text/rendered-text';
import { measuringBox } from './text-measure';

/** The width of a row that its text can't use, in pixels. */
export const TEXT_INSET = 88;

/** Pixels of the parts of a row, with the room between them. */
const AUTHOR_LINE = 20;
const PADDING = 12;
const BUNDLED_PADDING = 8;
const REACTIONS = 34;
const REPLY_PREVIEW = 20;
const PIN_BANNER = 24;
export const THREAD_CARD = 70;

/** Says how tall rows will be before they are drawn, so that the scroll bar tells the truth from the start. */
@Service()
export class MessageHeightEstimator {
  private readonly sanitizer = inject(DomSanitizer);
  private readonly users = inject(UsersFacade).usersMap;
  private readonly emojiLookup = inject(MessageEmoji).lookup;
  private readonly box = measuringBox(inject(DOCUMENT));

  private readonly hasFonts = signal(false);
  /** Heights that are measured before this is true are measured again. */
  readonly fontsAreLoaded = this.hasFonts.asReadonly();

  constructor() {
    // Where a browser can't tell, the fonts count as there.
    void Promise.resolve(inject(DOCUMENT).fonts?.ready).then(() => this.hasFonts.set(true));
  }

  /**
   * The heights of rows without their thread cards. All texts are measured in one go, so that the page is
   * laid out only once.
   */
  predictMessageHeights(messages: readonly ChatMessage[], width: number): number[] {
    const texts = this.measure(
      messages.map((message) => this.htmlOf(message)),
      width - TEXT_INSET,
    );
    return messages.map((message, index) => partsHeight(message) + (texts[index] ?? 0));
  }

  /** The height of a text alone, in a column of this width. */
  textHeight(body: readonly MessageBlock[], column: number): number {
    return this.measure([this.htmlOf({ body })], column)[0] ?? 0;
  }

  private measure(texts: readonly string[], width: number): number[] {
    this.box.style.width = `${Math.max(1, width)}px`;
    this.box.innerHTML = texts.map((text) => `<div>${text}</div>`).join('');
    const heights = Array.from(this.box.children, (text) => text.getBoundingClientRect().height);
    this.box.textContent = '';
    return heights;
  }

  /** The box lies outside of every view, so that nothing else makes its HTML safe. */
  private safe(html: string): string {
    return isPlainMarkup(html) ? html : (this.sanitizer.sanitize(SecurityContext.HTML, html) ?? '');
  }

  private htmlOf({ body, editedDateTime }: Pick<ChatMessage, 'body' | 'editedDateTime'>): string {
    const context = { usersMap: this.users(), emojiLookup: this.emojiLookup };
    return readableBlocks(body)
      .map(({ text }, index, blocks) => {
        const mark = editedDateTime && index === blocks.length - 1 ? '<span> (edited)</span>' : '';
        const html = withoutData(MessageFormatConverter.toHtml(text, context, mark));
        return `<div class="halvio-message-text">${this.safe(html)}</div>`;
      })
      .join('');
  }
}

function partsHeight({ vm, replyToMessageId, reactions, pinnedByUserId }: ChatMessage): number {
  const isBundled = vm?.bundleWithPrevious && !replyToMessageId;
  return (
    (isBundled ? BUNDLED_PADDING : PADDING + AUTHOR_LINE) +
    (reactions?.length ? REACTIONS : 0) +
    (replyToMessageId ? REPLY_PREVIEW : 0) +
    (pinnedByUserId ? PIN_BANNER : 0)
  );
}
