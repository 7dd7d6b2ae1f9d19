import { inject } from '@angular/core';

import { ChatMessage } from '@common/protocol/chat-records';

import { HalvioDataState } from '../../../screen-state/halvio-data-state';
import { MessageParts } from '../../message/content/message-parts';
import { MessageHeightEstimator, TEXT_INSET } from './message-height-estimator';

const NOTHING_COLLAPSED: ReadonlySet<string> = new Set();

/** The estimated heights of a list's rows. Only messages that are new to the chat are measured. */
export class RowHeights {
  private readonly chats = inject(HalvioDataState);
  private readonly estimator = inject(MessageHeightEstimator);
  private readonly parts = inject(MessageParts);
  /**
   * The height of each message, with the key of its parts if that height can change while the message stays the same.
   */
  private known = new WeakMap<ChatMessage, { readonly height: number; readonly partsKey: string }>();
  private knownFor = '';

  /** Call it in a `computed`: the heights change when the fonts have loaded. */
  of(messages: readonly ChatMessage[], chatId: string, width: number): (message: ChatMessage) => number {
    const hasFonts = this.estimator.fontsAreLoaded();
    const setting = `${width} ${hasFonts}`;
    if (setting !== this.knownFor) {
      this.known = new WeakMap();
      this.knownFor = setting;
    }
    const keyOf = (message: ChatMessage) =>
      this.chats.getMessageCacheId(message, width, NOTHING_COLLAPSED) + this.parts.heightKeyOf(message);
    const remember = (message: ChatMessage, height: number) =>
      this.known.set(message, { height, partsKey: this.parts.heightKeyOf(message) });
    const unknown = messages.filter((message) => {
      const known = this.known.get(message);
      if (known && (!known.partsKey || known.partsKey === this.parts.heightKeyOf(message))) {
        return false;
      }
      const height = hasFonts ? this.chats.getCachedMessageHeight(chatId, keyOf(message)) : undefined;
      if (height) {
        remember(message, height);
      }
      return !height;
    });
    if (unknown.length > 0) {
      const heights = this.estimator.predictMessageHeights(
        unknown.map((message) => (this.parts.standForText(message) ? { ...message, body: [] } : message)),
        width,
      );
      unknown.forEach((message, index) => {
        const height = (heights[index] ?? 0) + this.parts.heightOf(message, width - TEXT_INSET);
        remember(message, height);
        if (hasFonts) {
          this.chats.setCachedMessageHeight(chatId, keyOf(message), height);
        }
      });
    }
    return (message) => this.known.get(message)?.height ?? 0;
  }
}
