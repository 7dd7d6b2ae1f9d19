import { SecurityContext, Service, inject } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';

import { ChatMessage } from '@client/core/records/chat-records';

import { MessageFormatConverter } from '../../format/message-format-converter';

/** Pixels of the parts of a row. */
const TEXT_INSET = 40 + 48;
const AUTHOR_LINE = 20;
const ROW_PADDING = 12;
const REACTIONS = 32;
const REPLY_PREVIEW = 30;
const THREAD_CARD = 75;
const PIN_BANNER = 28;

/** Says how tall a row will be before it is drawn, so that the scroll bar tells the truth from the start. */
@Service()
export class MessageHeightEstimator {
  private readonly sanitizer = inject(DomSanitizer);
  private readonly box = measuringBox();

  predictMessageHeight(message: ChatMessage, width: number, isThread = false): number {
    const { vm, replyToMessageId, reactions, childThreadId, pinnedByUserId } = message;
    const isBundled = vm?.bundleWithPrevious && !replyToMessageId;
    return (
      (isBundled ? 0 : AUTHOR_LINE) +
      this.textHeight(message, width - TEXT_INSET) +
      (reactions?.length ? REACTIONS : 0) +
      (replyToMessageId ? REPLY_PREVIEW : 0) +
      (childThreadId && !isThread ? THREAD_CARD : 0) +
      (pinnedByUserId ? PIN_BANNER : 0) +
      ROW_PADDING
    );
  }

  private textHeight({ body }: ChatMessage, width: number): number {
    return body
      .map(({ text }) => text)
      .filter((text): text is string => Boolean(text))
      .reduce((height, text) => height + this.measure(text, width), 0);
  }

  /** The box lies outside of every view, so the HTML is made safe here. */
  private measure(text: string, width: number): number {
    const html = MessageFormatConverter.toHtml(text, { usersMap: new Map() });
    this.box.style.width = `${Math.max(1, width)}px`;
    this.box.innerHTML = this.sanitizer.sanitize(SecurityContext.HTML, html) ?? '';
    const { scrollHeight } = this.box;
    this.box.textContent = '';
    return scrollHeight;
  }
}

function measuringBox(): HTMLElement {
  const box = document.createElement('div');
  box.className = 'halvio-message-text';
  box.setAttribute('aria-hidden', 'true');
  Object.assign(box.style, {
    position: 'absolute',
    inset: '0 auto auto 0',
    visibility: 'hidden',
    pointerEvents: 'none',
    overflow: 'hidden',
    zIndex: '-1',
  });
  document.body.append(box);
  return box;
}
