import { DOCUMENT, SecurityContext, Service, inject, signal, untracked } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';

import { painted } from '@client/core/utils/async/painted';
import { MENTION, isBroadcast } from '@common/messages/mentions';
import { MessageBlock } from '@common/protocol/chat-records';

import { MessageFormatConverter } from '../../../format/message-format-converter';
import { MentionNames } from '../../../mentions/mention-names';
import { ShownMessage } from '../../../store/shown-records';
import { MessageEmoji } from '../../message/text/message-emoji';
import { readableBlocks } from '../../message/text/readable-blocks';
import { isPlainMarkup, withPartedWords, withoutData } from '../../message/text/rendered-text';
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

/** How many texts are measured in one frame while somebody scrolls. */
const TEXTS_A_FRAME = 8;

/** Apps mention people by their ids alone. Until their names are known, these count as ten letters. */
const withNames = (text: string) =>
  text.replace(MENTION, (mention, id: string, name?: string) =>
    name || isBroadcast(id) ? mention : `<@${id}|Their Name>`,
  );

const textsOf = ({ body, editedDateTime }: ShownMessage) =>
  JSON.stringify([editedDateTime, body.map(({ text }) => text)]);

/** Says how tall rows will be before they are drawn, so that the scroll bar tells the truth from the start. */
@Service()
export class MessageHeightEstimator {
  private readonly sanitizer = inject(DomSanitizer);
  private readonly names = inject(MentionNames).current;
  private readonly emojiLookup = inject(MessageEmoji).lookup;
  private readonly box = measuringBox(inject(DOCUMENT));

  private readonly hasFonts = signal(false);
  /** Heights that are measured before this is true are measured again. */
  readonly fontsAreLoaded = this.hasFonts.asReadonly();

  /** The heights of texts that will be asked for soon, in the width of the last ones. */
  private measured = { width: 0, heights: new Map<string, number>() };

  constructor() {
    // Where a browser can't tell, the fonts count as there.
    void Promise.resolve(inject(DOCUMENT).fonts?.ready).then(() => this.hasFonts.set(true));
  }

  /**
   * Measures texts before their messages join the list, a few in each frame: all at once would make one late for
   * whoever is scrolling.
   */
  async measureAhead(messages: readonly ShownMessage[]): Promise<void> {
    const { width } = this.measured;
    const heights = new Map<string, number>();
    // In other fonts they would have other heights.
    for (let start = 0; this.hasFonts() && start < messages.length; start += TEXTS_A_FRAME) {
      await painted();
      this.measureInto(heights, messages.slice(start, start + TEXTS_A_FRAME), width);
    }
    this.measured = { width, heights };
  }

  /**
   * The heights of rows without their thread cards. All texts that weren't measured ahead are measured in one go, so
   * that the page is laid out only once.
   */
  predictMessageHeights(messages: readonly ShownMessage[], width: number): number[] {
    const heights = this.measured.width === width ? this.measured.heights : new Map<string, number>();
    this.measured = { width, heights: new Map() };
    const unknown = messages.filter((message) => !heights.has(textsOf(message)));
    this.measureInto(heights, unknown, width);
    return messages.map((message) => partsHeight(message) + (heights.get(textsOf(message)) ?? 0));
  }

  /** The height of a text alone, in a column of this width. */
  textHeight(body: readonly MessageBlock[], column: number): number {
    return this.measure([this.htmlOf({ body })], column)[0] ?? 0;
  }

  private measureInto(heights: Map<string, number>, messages: readonly ShownMessage[], width: number): void {
    const texts = messages.map((message) => this.htmlOf(message));
    this.measure(texts, width - TEXT_INSET).forEach((height, index) =>
      heights.set(textsOf(messages[index] as ShownMessage), height),
    );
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

  private htmlOf({ body, editedDateTime }: Pick<ShownMessage, 'body' | 'editedDateTime'>): string {
    const context = { ...untracked(this.names), emojiLookup: this.emojiLookup };
    return readableBlocks(body)
      .map(({ text }, index, blocks) => {
        const mark = editedDateTime && index === blocks.length - 1 ? '<span> (edited)</span>' : '';
        const html = withPartedWords(
          withoutData(MessageFormatConverter.toHtml(withNames(text), context, mark)),
        );
        return `<div class="halvio-message-text">${this.safe(html)}</div>`;
      })
      .join('');
  }
}

function partsHeight({ vm, replyToMessageId, reactions, pinnedByUserId }: ShownMessage): number {
  const isBundled = vm?.bundleWithPrevious && !replyToMessageId;
  return (
    (isBundled ? BUNDLED_PADDING : PADDING + AUTHOR_LINE) +
    (reactions?.length ? REACTIONS : 0) +
    (replyToMessageId ? REPLY_PREVIEW : 0) +
    (pinnedByUserId ? PIN_BANNER : 0)
  );
}
