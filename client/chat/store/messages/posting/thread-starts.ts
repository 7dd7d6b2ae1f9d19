import { inject } from '@angular/core';

import { ChatsApi, NewThread } from '@client/core/api/chat/chats-api';
import { MessagesApi } from '@client/core/api/chat/messages-api';
import { isTransientFailure } from '@client/core/http/http-errors';
import { withRetry } from '@client/core/http/retry-context';
import { AsSender, Senders } from '@client/core/http/senders';
import { ChatTypes, MessageBlockType } from '@common/protocol/chat-enums';

import { ChatStore } from '../../chat-store';
import { askBriefly } from './ask-briefly';
import { withoutPart } from './given-back';

/**
 * Starts threads. A request that is repeated blindly would post the first message twice into the same thread.
 */
export class ThreadStarts {
  private readonly chats = inject(ChatsApi);
  private readonly messages = inject(MessagesApi);
  private readonly senders = inject(Senders);

  constructor(private readonly store: ChatStore) {}

  /**
   * Resolves to the thread's id. `isSentAgain` says that its first message, or the beginning of it, came back before,
   * although it may have arrived.
   */
  async start(thread: NewThread, isSentAgain = false): Promise<string | undefined> {
    const asSender = this.senders.fixed();
    const before = isSentAgain ? await this.find(thread, asSender) : undefined;
    if (before?.missing === '') {
      return before.id;
    }
    const left = before
      ? { ...thread, initialMessage: { body: [{ type: MessageBlockType.Text, text: before.missing }] } }
      : thread;
    try {
      return await asSender(() => this.chats.threads.post(left));
    } catch (error) {
      const now = isTransientFailure(error)
        ? await this.find(left, asSender).catch(() => undefined)
        : undefined;
      if (now?.missing === '') {
        return now.id;
      }
      throw error;
    }
  }

  /** The thread on the message, and what of its first text hasn't arrived there. */
  private async find(
    { parentChannelId, parentMessageId, initialMessage }: NewThread,
    asSender: AsSender,
  ): Promise<{ readonly id: string; readonly missing: string } | undefined> {
    const { userId } = asSender(() => this.senders.current());
    const channel = this.store.chat(parentChannelId) ?? { id: parentChannelId };
    const { childThreadId: id } = await askBriefly(() =>
      asSender(() => this.messages.getInternalChatMessage(channel, parentMessageId, withRetry(false))),
    );
    if (!id) {
      return undefined;
    }
    const text = initialMessage?.body[0]?.text ?? '';
    const written = text
      ? await askBriefly(() =>
          asSender(() => this.messages.getNewestMessages({ id, type: ChatTypes.Thread })),
        )
      : [];
    const missing = written
      .filter((message) => message.userId === userId)
      .reduce((rest, { body }) => withoutPart(rest, body[0]?.text ?? '') ?? rest, text);
    return { id, missing };
  }
}
