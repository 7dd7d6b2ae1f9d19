import { ChatMessage } from '@common/protocol/chat-records';

import { TEXT_INSET } from '../conversation/list/rows/message-height-estimator';
import { RowHeights } from '../conversation/list/rows/row-heights';

/** How much of a card's height lies outside of its text, and how much of its width the face takes. In pixels. */
const FRAME = 26;
const FACE = 48;
/** How much wider the frame of a card is than the padding of a row in a conversation. */
const MORE_THAN_ROW = 14;
/** The height of the thread's name above a message. */
const THREAD_NAME = 24;

/** The estimated heights of the cards in the panel. Create it in a field: it uses `inject`. */
export class PinHeights {
  private readonly rows = new RowHeights();
  private readonly bare = new WeakMap<ChatMessage, ChatMessage>();

  /** Call it in a `computed`. `width` is that of a card. */
  of(
    messages: readonly ChatMessage[],
    chatId: string,
    width: number,
  ): (message: ChatMessage, isInThread: boolean) => number {
    const heights = this.rows.of(
      messages.map((message) => this.bareOf(message)),
      chatId,
      width - FRAME - FACE + TEXT_INSET,
    );
    return (message, isInThread) =>
      heights(this.bareOf(message)) + MORE_THAN_ROW + (isInThread ? THREAD_NAME : 0);
  }

  /** The message without what only a conversation shows around it. */
  private bareOf(message: ChatMessage): ChatMessage {
    const known = this.bare.get(message);
    if (known) {
      return known;
    }
    const bare = {
      ...message,
      vm: {},
      reactions: [],
      replyToMessageId: undefined,
      pinnedByUserId: undefined,
    };
    this.bare.set(message, bare);
    return bare;
  }
}
